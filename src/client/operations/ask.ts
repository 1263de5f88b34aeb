import type { AnsweredType, RequestOf } from "../message-types.ts";
import type { Requests } from "../requests/requests.ts";

/** The shape of most operations: a request, and the payload of the answer that is named after it. */
export function createAsk(requests: Requests) {
  return <Type extends AnsweredType>(message: { type: Type } & RequestOf<Type>, requestId?: string, timeout?: number) =>
    requests.sendNamespacedCorrelatedSessionRequest<Type>({ message, requestId, timeout });
}

type Verdict = { error?: string | null } & ({ accepted: boolean } | { success: boolean } | { ok: boolean });

/** Gives the answer back, or fails when it is a refusal: with the daemon's reason, or `otherwise` without one. */
export function granted<Payload extends Verdict>(payload: Payload, otherwise: string): Payload {
  const isGranted = "accepted" in payload ? payload.accepted : "success" in payload ? payload.success : payload.ok;
  if (!isGranted) throw new Error(payload.error ?? otherwise);
  return payload;
}
