using Frolix.Framework;

namespace Frolix.Tests.Framework;

public class HelpersTests
{
    sealed class Node
    {
        public int id;
        public Node? next;
        public List<int>? first, second;
        public Dictionary<string, Node> map = new(StringComparer.OrdinalIgnoreCase);
        public Node[] array = [];
    }

    [Fact]
    public void A_clone_shares_nothing_and_keeps_the_shape()
    {
        var list = new List<int> { 1, 2 };
        var node = new Node { id = 5, first = list, second = list };
        node.next = node;
        node.map["A"] = new Node { id = 6 };
        node.array = [node, node.map["a"]];
        var copy = ObjectCopier.Clone(node);
        list.Add(3);
        node.map["A"].id = 7;
        Assert.Equal((5, copy), (copy.id, copy.next));
        Assert.Same(copy.first, copy.second);
        Assert.Equal([1, 2], copy.first!);
        Assert.Equal(6, copy.map["a"].id);
        Assert.Equal([copy, copy.map["A"]], copy.array);
        Assert.Null(ObjectCopier.Clone<Node>(null));
        Assert.Throws<ArgumentException>(() => ObjectCopier.Clone<Action>(null));
    }
}
