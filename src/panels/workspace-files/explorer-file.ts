import type { FileReadResult } from "@/client/files/explorer-file";

/** A file read for display. */
export interface ExplorerFile extends Pick<FileReadResult, "path" | "kind" | "size" | "modifiedAt" | "revision"> {
  encoding: "utf-8" | "none";
  /** Of a text. Without its byte order mark, which `hasBom` tells of. */
  content?: string;
  hasBom: boolean;
  /** The text is no UTF-8, and read as Windows-1252 for want of better knowledge: writing it back would ruin the file. */
  isMalformed: boolean;
  mimeType: string;
}

const BYTE_ORDER_MARK = [0xef, 0xbb, 0xbf];

function decodeText(bytes: Uint8Array): Pick<ExplorerFile, "content" | "isMalformed"> {
  try {
    return { content: new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes), isMalformed: false };
  } catch {
    return { content: decodeWindows1252(bytes), isMalformed: true };
  }
}

/** From 0x80 to 0x9F. All other bytes are their own code points, and so are the five that mean nothing. */
const windows1252 = "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ";

/** Phones decode UTF-8 alone by themselves. */
function decodeWindows1252(bytes: Uint8Array): string {
  const PIECE = 8192;
  let text = "";
  for (let start = 0; start < bytes.length; start += PIECE) {
    text += String.fromCharCode(...bytes.subarray(start, start + PIECE));
  }
  return text.replace(/[\u0080-\u009F]/g, (sign) => windows1252[sign.charCodeAt(0) - 0x80]!);
}

export function explorerFileFromReadResult({ bytes, mime, ...file }: FileReadResult): ExplorerFile {
  const common = { ...file, mimeType: mime };
  if (file.kind !== "text") return { ...common, encoding: "none", hasBom: false, isMalformed: false };
  const hasBom = BYTE_ORDER_MARK.every((byte, index) => bytes[index] === byte);
  return { ...common, encoding: "utf-8", hasBom, ...decodeText(hasBom ? bytes.subarray(3) : bytes) };
}
