/** How many letters of two texts, or items of two lists, are the same from the start on. */
export function countSameAtStart(one: ArrayLike<unknown>, other: ArrayLike<unknown>): number {
  const most = Math.min(one.length, other.length);
  let count = 0;
  while (count < most && one[count] === other[count]) count += 1;
  return count;
}

/** The same from the end back. The first `start` of both don't count. */
export function countSameAtEnd(one: ArrayLike<unknown>, other: ArrayLike<unknown>, start: number): number {
  const most = Math.min(one.length, other.length) - start;
  let count = 0;
  while (count < most && one[one.length - 1 - count] === other[other.length - 1 - count]) count += 1;
  return count;
}
