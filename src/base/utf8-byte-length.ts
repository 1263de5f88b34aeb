/** How many bytes a text takes in UTF-8, without making them. */
export function utf8ByteLength(text: string): number {
  let length = 0;
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index);
    if (unit < 0x80) length += 1;
    else if (unit < 0x800) length += 2;
    else if (unit >= 0xd800 && unit < 0xdc00 && text.charCodeAt(index + 1) >> 10 === 0x37) {
      // A surrogate pair: two units, four bytes.
      length += 4;
      index += 1;
    } else length += 3;
  }
  return length;
}
