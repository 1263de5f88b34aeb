import {
  FileTransferOpcode,
  type FileTransferFrame,
  type FileTransferMetadata,
} from "../../protocol/wire/file-transfer-frame.ts";
import type { ClientCore } from "../client-core.ts";
import { createAsk } from "../operations/ask.ts";
import { unlessFailed } from "../operations/payload-error.ts";
import { binaryFileKind, legacyExplorerFileToBytes, type FileReadResult } from "./explorer-file.ts";

interface Transfer {
  metadata: FileTransferMetadata;
  isTooLarge: boolean;
  chunks: Uint8Array[];
  /** In bytes, kept or not. */
  received: number;
}

interface FileRead {
  cwd: string;
  path: string;
  /** 0 for any size. */
  maxBytes: number;
  transfer?: Transfer | undefined;
  result?: FileReadResult;
}

/** The files that are being read from the daemon, each under the id of its request. */
export class FileDownloads {
  readonly #core: ClientCore;
  readonly #reads = new Map<string, FileRead>();

  constructor(core: ClientCore) {
    this.#core = core;
  }

  /** Fails with the daemon's reason, for a file of more than `maxBytes`, and for one that does not come whole. */
  async readFile(cwd: string, path: string, id?: string, maxBytes = 0): Promise<FileReadResult> {
    const { requests } = this.#core;
    const requestId = requests.createRequestId(id);
    const read: FileRead = { cwd, path, maxBytes };
    this.#reads.set(requestId, read);
    try {
      const request = { type: "file_explorer_request", cwd, path, mode: "file", acceptBinary: true } as const;
      const answer = await createAsk(requests)({ ...request, maxBytes: maxBytes || undefined }, requestId);
      const { file } = unlessFailed(answer);
      if (read.result) return read.result;
      if (!file) throw new Error("File unavailable.");
      return legacyExplorerFileToBytes(file);
    } finally {
      this.#reads.delete(requestId);
    }
  }

  handleFileTransferFrame(frame: FileTransferFrame): void {
    const read = this.#reads.get(frame.requestId);
    if (!read) return;
    // A large file on a slow line takes its time.
    this.#core.requests.prolongWaitersForRequestId(frame.requestId);
    if (frame.opcode === FileTransferOpcode.FileBegin) {
      const { metadata } = frame;
      const isTooLarge = read.maxBytes > 0 && metadata.size > read.maxBytes;
      read.transfer = { metadata, isTooLarge, chunks: [], received: 0 };
    } else if (read.transfer && frame.opcode === FileTransferOpcode.FileChunk) {
      const { transfer } = read;
      transfer.received += frame.payload.length;
      // What will not be handed over is not worth its memory.
      if (!transfer.isTooLarge && transfer.received <= transfer.metadata.size) transfer.chunks.push(frame.payload);
    } else if (read.transfer) {
      this.#finish(frame.requestId, read, read.transfer);
    }
  }

  /** Answers the read itself, as a daemon without binary frames would. */
  #finish(requestId: string, read: FileRead, { metadata, isTooLarge, chunks, received }: Transfer): void {
    const { cwd, path } = read;
    const { mime, size, encoding, modifiedAt, revision } = metadata;
    read.transfer = undefined;
    let error: string | null = null;
    if (isTooLarge) error = "File is too large to display";
    else if (received !== size) error = "The file did not arrive whole. Try again.";
    else {
      const kind = binaryFileKind(mime, encoding);
      read.result = { bytes: concatByteChunks(chunks, size), mime, size, path, kind, modifiedAt, revision };
    }
    this.#core.handleSessionMessage({
      type: "file_explorer_response",
      payload: { requestId, cwd, path, mode: "file", directory: null, file: null, error },
    });
  }
}

function concatByteChunks(chunks: Uint8Array[], size: number): Uint8Array {
  const bytes = new Uint8Array(size);
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, offset);
    offset += chunk.length;
  }
  return bytes;
}
