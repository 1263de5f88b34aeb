/** Nothing hovers over a phone. */
export function usePointerOver(_view: object, _onChange: (isOver: boolean) => void): void {}
