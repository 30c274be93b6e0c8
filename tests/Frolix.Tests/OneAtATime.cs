// Some tests read the log, which is the whole process', and some measure time.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
