const HEADER_SIZE = 44;

/** Puts bare samples (one channel, 16 bits little-endian) into a file that says what they are. */
export function buildWavFile(pcm: Uint8Array, rate: number): Uint8Array<ArrayBuffer> {
  const file = new Uint8Array(HEADER_SIZE + pcm.length);
  const header = new DataView(file.buffer);
  const writeName = (at: number, name: string) =>
    file.set(
      Array.from(name, (letter) => letter.charCodeAt(0)),
      at,
    );
  writeName(0, "RIFF");
  header.setUint32(4, file.length - 8, true);
  writeName(8, "WAVEfmt ");
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true); // samples as they are
  header.setUint16(22, 1, true); // one channel
  header.setUint32(24, rate, true);
  header.setUint32(28, rate * 2, true);
  header.setUint16(32, 2, true);
  header.setUint16(34, 16, true);
  writeName(36, "data");
  header.setUint32(40, pcm.length, true);
  file.set(pcm, HEADER_SIZE);
  return file;
}
