/** On a phone the keyboard comes up with the terminal. */
export const typeAhead = () => ({ stop: () => {}, sendTo: (_terminal: (data: string) => void) => {} });
