Console.WriteLine("frolix-server");
