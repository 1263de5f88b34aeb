export interface CorrelatedResponseIdentity {
  requestId: string;
  responseType: string;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null;
}

/** Which request a frame answers, read from a frame that is not valid as a whole. */
export function extractCorrelatedResponseIdentity(frame: unknown): CorrelatedResponseIdentity | null {
  if (!isRecord(frame) || frame.type !== "session" || !isRecord(frame.message)) return null;
  const { type: responseType, payload } = frame.message;
  if (typeof responseType !== "string" || !/^rpc_error$|[_./]response$/.test(responseType)) return null;
  if (!isRecord(payload) || typeof payload.requestId !== "string") return null;
  return { requestId: payload.requestId, responseType };
}
