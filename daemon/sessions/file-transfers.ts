import { Readable } from "node:stream";
import {
  decodeFileTransferFrame,
  encodeFileTransferFrame,
  FileTransferOpcode,
  type FileTransferMetadata,
} from "../../src/protocol/wire/file-transfer-frame.ts";
import type { FileContent } from "./message-family.ts";
import type { SessionHost } from "./session-host.ts";

const { FileBegin, FileChunk, FileEnd } = FileTransferOpcode;

/** `onSent` hears when the frame has left the daemon, or never will. */
export type SendBytes = (frame: Uint8Array, onSent?: () => void) => void;

/** The files that travel between the daemon and one client, in binary frames, each under the id of its request. */
export class FileTransfers {
  readonly #host: SessionHost;
  readonly #sendBytes: SendBytes;
  readonly #incoming = new Map<string, Readable>();

  constructor(host: SessionHost, sendBytes: SendBytes) {
    this.#host = host;
    this.#sendBytes = sendBytes;
  }

  async send(requestId: string, metadata: FileTransferMetadata, content: FileContent): Promise<void> {
    let allowed = this.#host.faults.cutFilesAt ?? Infinity;
    this.#sendBytes(encodeFileTransferFrame({ opcode: FileBegin, requestId, metadata }));
    for await (const chunk of content) {
      const payload = chunk.subarray(0, allowed);
      allowed -= payload.length;
      const frame = encodeFileTransferFrame({ opcode: FileChunk, requestId, payload });
      // A slow client gets the next piece when it has room for it.
      await new Promise<void>((resolve) => this.#sendBytes(frame, resolve));
    }
    this.#sendBytes(encodeFileTransferFrame({ opcode: FileEnd, requestId }));
  }

  /** Takes in the file that comes with a request. Its reader fails when the client goes away before the end. */
  expect(requestId: string): Readable {
    const file = new Readable({ read() {} });
    file.on("error", () => {}); // The reader hears of it too, if there is one.
    file.on("close", () => this.#incoming.delete(requestId));
    this.#incoming.set(requestId, file);
    return file;
  }

  receive(bytes: Uint8Array): void {
    const frame = decodeFileTransferFrame(bytes);
    const file = frame && this.#incoming.get(frame.requestId);
    if (frame?.opcode === FileChunk) file?.push(frame.payload);
    if (frame?.opcode === FileEnd) file?.push(null);
  }

  end(): void {
    for (const file of this.#incoming.values()) file.destroy(new Error("The client went away during the upload."));
  }
}
