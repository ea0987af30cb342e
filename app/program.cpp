// The program: opens the app in a window.
int main() { return 0; }
