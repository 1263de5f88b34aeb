import { isUtf8 } from "node:buffer";
import type { FileTransferMetadata } from "../../../src/protocol/wire/file-transfer-frame.ts";
import { describeVersion, type FilePlace } from "./file-version.ts";
import { fromHome } from "./from-home.ts";
import { findInside } from "./inside.ts";
import { isBinary } from "./is-binary.ts";
import { findMimeType } from "./mime-type.ts";
import { mostBytes, openRealFile, readUpTo } from "./real-file.ts";

export interface ReadFile {
  metadata: FileTransferMetadata;
  /** Nothing when the file is larger than wanted. */
  bytes: Buffer;
}

export async function readFile({ cwd, path }: FilePlace, wanted = mostBytes): Promise<ReadFile> {
  const { file, found } = await openRealFile(await findInside(...fromHome(cwd, path)));
  try {
    const version = describeVersion(found);
    const most = Math.min(wanted, mostBytes);
    const bytes = version.size <= most ? await readUpTo(file, most) : undefined;
    const isText = bytes !== undefined && !isBinary(bytes);
    // Clients see by the type that a text in another encoding is one too.
    const encoding = isText && isUtf8(bytes) ? "utf-8" : "binary";
    const size = bytes?.length ?? Math.max(version.size, most + 1); // Some files state less than they hold.
    return {
      metadata: { ...version, size, mime: findMimeType(path, isText), encoding },
      bytes: bytes ?? Buffer.alloc(0),
    };
  } finally {
    await file.close();
  }
}
