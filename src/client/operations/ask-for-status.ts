import { KnownStatusPayloadSchema, type KnownStatusPayload } from "../../protocol/status-payloads.ts";
import type { OutgoingRequest } from "../message-types.ts";
import type { Requests } from "../requests/requests.ts";

type Status = KnownStatusPayload["status"];

/** Sends a request that a "status" message answers, and gives that one's payload. Fails when no agent was made of it. */
export async function askForStatus<Expected extends Status>(
  requests: Requests,
  request: OutgoingRequest,
  expected: Expected,
  id?: string,
  timeout?: number,
): Promise<Extract<KnownStatusPayload, { status: Expected }>> {
  const requestId = requests.createRequestId(id);
  return requests.sendRequest({
    requestId,
    message: { ...request, requestId },
    timeout,
    select(received) {
      if (received.type !== "status") return null;
      const status = KnownStatusPayloadSchema.safeParse(received.payload).data;
      if (status?.status === "agent_create_failed") throw new Error(status.error);
      return isStatus(status, expected) ? status : null;
    },
  });
}

function isStatus<Expected extends Status>(
  payload: KnownStatusPayload | undefined,
  expected: Expected,
): payload is Extract<KnownStatusPayload, { status: Expected }> {
  return payload?.status === expected;
}
