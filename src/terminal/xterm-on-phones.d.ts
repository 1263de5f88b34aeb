/** What the packages around the emulator name of it. Its own types would bring those of a page into the phone's code. */
export interface Terminal {
  readonly unicode: { activeVersion: string };
}
export interface ITerminalAddon {
  activate(terminal: Terminal): void;
  dispose(): void;
}
export interface IEvent<Value> {
  (listener: (value: Value) => void): { dispose(): void };
}
