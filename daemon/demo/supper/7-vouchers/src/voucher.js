/** What is left of the bill after a voucher. */
export function redeem(total, voucher) {
  // Less than a euro is not worth the paper.
  if (voucher < 100) return total;
  return total - voucher;
}
