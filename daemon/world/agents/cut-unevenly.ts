/** Cuts a text as it comes from a model: in pieces of any length, now and then through the middle of an emoji. */
export function cutUnevenly(text: string): string[] {
  const pieces: string[] = [];
  let seed = text.length;
  for (let at = 0; at < text.length;) {
    seed = (seed * 31 + 7) % 1009;
    const end = at + 1 + (seed % 23);
    pieces.push(text.slice(at, end));
    at = end;
  }
  return pieces;
}
