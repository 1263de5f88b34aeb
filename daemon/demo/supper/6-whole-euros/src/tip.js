/** The bill with a tip, rounded up to the next euro. */
export function addTip(total, percent) {
  const withTip = total + Math.round((total * percent) / 100);
  return Math.ceil(withTip / 100) * 100;
}
