import { ConnectionOfferV2Schema, type ConnectionOfferV2 } from "@/protocol/connection-offer";
import { normalizeHostPort } from "./endpoint";

const marker = "#connect=";

function findRelayUri(text: string): string {
  const start = text.indexOf(marker);
  if (start < 0) return text.trim();
  try {
    return decodeURIComponent(text.slice(start + marker.length).trim());
  } catch {
    return ""; // The link was cut off within a character.
  }
}

/**
 * Reads "relay://HOST:PORT?serverId=…&key=…&ssl=true&password=…", of which the last two may be missing, or a page's
 * address that has it, encoded, after "#connect=". Throws for any other text.
 */
export function parseRelayConnectionUri(text: string): { offer: ConnectionOfferV2; password?: string } {
  const uri = findRelayUri(text);
  const [, endpoint = "", query] = /^relay:\/\/([^/?]+)\/?\?(.*)$/i.exec(uri) ?? [];
  const options = new URLSearchParams(query);
  const ssl = options.get("ssl");
  const offer = ConnectionOfferV2Schema.safeParse({
    v: 2,
    serverId: options.get("serverId"),
    daemonPublicKeyB64: options.get("key"),
    relay: { endpoint: endpoint && normalizeHostPort(endpoint), ...(ssl && { useTls: ssl === "true" }) },
  });
  if (!offer.success) throw new Error("This connection link is not complete. Copy it again.");
  const password = options.get("password");
  return { offer: offer.data, ...(password && { password }) };
}
