"""Code that several books share: translations of the same book, and books of the same kind. Each book has a
file next to this folder."""
