/** In pixels. Nothing for what is neither a PNG, a GIF nor a JPEG. */
export function measurePicture(bytes: Buffer): { width: number; height: number } | undefined {
  const beginning = bytes.toString("latin1", 0, 4);
  if (beginning === "\x89PNG" && bytes.length > 24)
    return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };
  if (beginning === "GIF8" && bytes.length > 10) return { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) };
  if (!beginning.startsWith("\xFF\xD8")) return undefined;
  // A JPEG is a row of segments, each with its length. One of those that begin a frame has the size.
  for (let at = 2; at + 9 < bytes.length && bytes[at] === 0xff; at += 2 + bytes.readUInt16BE(at + 2)) {
    const marker = bytes[at + 1]!;
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return { width: bytes.readUInt16BE(at + 7), height: bytes.readUInt16BE(at + 5) };
  }
  return undefined;
}
