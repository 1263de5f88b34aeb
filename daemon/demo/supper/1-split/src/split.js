/** What each person pays when they share everything. */
export function splitEvenly(total, people) {
  const share = Math.round(total / people.length);
  return new Map(people.map((name) => [name, share]));
}
