import { hostSupportsFeature, type ServerFeature, type ServerInfoStatusPayload } from "../../protocol/server-info.ts";
import { RequestNotSentError } from "../errors.ts";

/**
 * Fails unless the connected daemon can do it. `purpose` is what the host would have to be updated for. While there is no
 * line, nobody knows what the host can do: then that is the reason.
 */
export function requireFeature(
  { serverInfo }: { serverInfo: ServerInfoStatusPayload | null },
  feature: ServerFeature,
  purpose: string,
): void {
  if (!serverInfo) throw new RequestNotSentError("Transport not connected");
  if (!hostSupportsFeature(serverInfo, feature)) throw new Error(`Update the host to ${purpose}.`);
}
