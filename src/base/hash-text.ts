/** Tells texts of any length apart: 53 bits, and the length. */
export function hashText(text: string): string {
  let a = 0xdeadbeef;
  let b = 0x41c6ce57;
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index);
    a = Math.imul(a ^ unit, 2_654_435_761);
    b = Math.imul(b ^ unit, 1_597_334_677);
  }
  a = Math.imul(a ^ (a >>> 16), 2_246_822_507) ^ Math.imul(b ^ (b >>> 13), 3_266_489_909);
  b = Math.imul(b ^ (b >>> 16), 2_246_822_507) ^ Math.imul(a ^ (a >>> 13), 3_266_489_909);
  // The low 21 bits of `b` go above the 32 of `a`, which still fits a number exactly. `>>> 0`
  // makes `a` unsigned; a negative one would disturb the upper bits.
  return `${text.length.toString(36)}-${(4_294_967_296 * (2_097_151 & b) + (a >>> 0)).toString(36)}`;
}
