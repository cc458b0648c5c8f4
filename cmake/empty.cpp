// The source of layers without any file.
