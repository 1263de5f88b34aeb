import {
  encodeFileTransferFrame,
  FileTransferOpcode,
  type FileTransferFrame,
} from "../../protocol/wire/file-transfer-frame.ts";
import type { ClientCore } from "../client-core.ts";
import { asError, DaemonConnectionError } from "../errors.ts";
import { createAsk } from "../operations/ask.ts";
import { asUint8Array } from "../transport/frame-data.ts";

const CHUNK_SIZE = 131_072;
const FIRST_STAGE = 262_144;

export interface FileUpload {
  bytes: ArrayBuffer | ArrayBufferView;
  fileName: string;
  mimeType: string;
  /** Now, when left out. */
  modifiedAt?: string;
  chunkSize?: number;
  requestId?: string;
}

/**
 * Sends a file piece by piece, so that the app goes on meanwhile, and stops when the daemon has answered early. It may take
 * as long as it needs, while the pieces arrive.
 */
export async function uploadFile(
  { connection, requests }: ClientCore,
  { bytes, fileName, mimeType, modifiedAt = new Date().toISOString(), chunkSize = CHUNK_SIZE, ...options }: FileUpload,
) {
  const content = asUint8Array(bytes);
  if (!content) throw new Error("File bytes are required.");
  const transport = connection.readyTransport;
  // The request would wait for the connection, and then go out without the frames, which don't.
  if (connection.state.status === "connecting" && !requests.canSend()) throw connectionChanged();

  const requestId = requests.createRequestId(options.requestId);
  const size = content.length;
  const request = { type: "file.upload.request", fileName, mimeType, size, modifiedAt } as const;
  const answer = createAsk(requests)(request, requestId);
  let isAnswered = false;
  const stop = () => void (isAnswered = true);
  answer.then(stop, stop);

  const pace = requests.createPace(FIRST_STAGE);
  /** A daemon that says nothing for too long fails the upload. */
  const prolong = () => requests.prolongWaitersForRequestId(requestId);

  const send = (frame: FileTransferFrame) => requests.sendBinaryFrame(encodeFileTransferFrame(frame));
  try {
    const metadata = { mime: mimeType, size, encoding: "binary", modifiedAt, fileName };
    send({ opcode: FileTransferOpcode.FileBegin, requestId, metadata });
    for (let offset = 0; offset < size;) {
      if (pace.isStageFull) await pace.makeRoom(prolong);
      await new Promise<void>((resolve) => setTimeout(resolve, 0));
      if (isAnswered) return await answer;
      if (connection.readyTransport !== transport) throw connectionChanged();
      const payload = content.subarray(offset, offset + Math.min(chunkSize, pace.stageSize));
      send({ opcode: FileTransferOpcode.FileChunk, requestId, payload });
      pace.count(payload.length);
      offset += payload.length;
    }
    send({ opcode: FileTransferOpcode.FileEnd, requestId });
  } catch (error) {
    requests.rejectWaitersForRequestId(requestId, asError(error));
    throw error;
  }
  return answer;
}

function connectionChanged(): Error {
  return new DaemonConnectionError("Connection changed during file upload");
}
