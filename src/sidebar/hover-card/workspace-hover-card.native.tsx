/** Nothing hovers over a phone. */
export function WorkspaceHoverCard(_card: {
  rowRef: object;
  entry: object;
  isOver: boolean;
  isBlocked: boolean;
}): null {
  return null;
}
