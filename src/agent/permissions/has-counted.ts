import { dequal } from "dequal";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";

/**
 * Whether an answer is what its agent has been told. Another device may have been faster, and the host tells both of the
 * same decision. Not every host repeats all of it.
 */
export function hasCounted(sent: AgentPermissionResponse, decided: AgentPermissionResponse): boolean {
  const said: Record<string, unknown> = sent;
  return Object.entries(decided).every(([field, value]) => value === undefined || dequal(value, said[field]));
}
