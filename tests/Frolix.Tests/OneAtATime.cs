// The app's services are static; each test starts them for itself.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
