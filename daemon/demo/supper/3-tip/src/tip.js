/** The bill with a tip, rounded up to the next half euro, as one does. */
export function addTip(total, percent) {
  const withTip = total + Math.round((total * percent) / 100);
  return Math.ceil(withTip / 50) * 50;
}
