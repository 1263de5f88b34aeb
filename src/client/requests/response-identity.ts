import { isRecord } from "../../base/is-record.ts";

export interface CorrelatedResponseIdentity {
  requestId: string;
  responseType: string;
}

/** Which request a frame answers, read from a frame that is not valid as a whole. */
export function extractCorrelatedResponseIdentity(frame: unknown): CorrelatedResponseIdentity | null {
  if (!isRecord(frame) || frame.type !== "session" || !isRecord(frame.message)) return null;
  const { type: responseType, payload } = frame.message;
  if (typeof responseType !== "string" || !/^rpc_error$|[_./]response$/.test(responseType)) return null;
  if (!isRecord(payload) || typeof payload.requestId !== "string") return null;
  return { requestId: payload.requestId, responseType };
}
