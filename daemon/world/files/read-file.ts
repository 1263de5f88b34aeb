import { isUtf8 } from "node:buffer";
import { constants, open } from "node:fs/promises";
import type { FileTransferMetadata } from "../../../src/protocol/wire/file-transfer-frame.ts";
import { describeVersion, type FilePlace } from "./file-version.ts";
import { fromHome } from "./from-home.ts";
import { findInside } from "./inside.ts";
import { isBinary } from "./is-binary.ts";
import { findMimeType } from "./mime-type.ts";

export interface ReadFile {
  metadata: FileTransferMetadata;
  /** Nothing when the file is larger than wanted. */
  bytes: Buffer;
}

export async function readFile({ cwd, path }: FilePlace, mostBytes = Infinity): Promise<ReadFile> {
  // Opening a named pipe would otherwise wait until something writes to it.
  const file = await open(await findInside(...fromHome(cwd, path)), constants.O_RDONLY | (constants.O_NONBLOCK ?? 0));
  try {
    const found = await file.stat({ bigint: true });
    if (!found.isFile()) throw new Error("This is not a file.");
    const version = describeVersion(found);
    const isWanted = version.size <= mostBytes;
    const bytes = isWanted ? await file.readFile() : Buffer.alloc(0);
    const isText = isWanted && !isBinary(bytes);
    // Clients see by the type that a text in another encoding is one too.
    const encoding = isText && isUtf8(bytes) ? "utf-8" : "binary";
    const metadata = { ...version, mime: findMimeType(path, isText), encoding };
    return { metadata: isWanted ? { ...metadata, size: bytes.length } : metadata, bytes };
  } finally {
    await file.close();
  }
}
