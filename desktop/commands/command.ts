/** What the page can ask the desktop shell for, by name. The page reads the answers with care, the shell the arguments. */
export type Commands = Record<string, (args: unknown) => unknown>;
