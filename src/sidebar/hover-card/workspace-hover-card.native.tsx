/** Nothing hovers over a phone. */
export function WorkspaceHoverCard(_card: object): null {
  return null;
}
