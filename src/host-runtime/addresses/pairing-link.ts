import { ConnectionOfferSchema, decodeOfferFragmentPayload, type ConnectionOfferV2 } from "@/protocol/connection-offer";
import { parseRelayConnectionUri } from "./relay-connection-link";

const marker = "#offer=";

/** Reads what a daemon shows to be reached through a relay, in any of its forms. Throws for every other text. */
export function parseOfferConnectionUrl(text: string): { offer: ConnectionOfferV2; password?: string } {
  if (/^relay:\/\//i.test(text.trim()) || text.includes("#connect=")) return parseRelayConnectionUri(text);
  const start = text.indexOf(marker);
  if (start < 0) throw new Error("This is no pairing link.");
  try {
    const payload = text.slice(start + marker.length).trim();
    return { offer: ConnectionOfferSchema.parse(decodeOfferFragmentPayload(payload)) };
  } catch {
    throw new Error("This pairing link is not complete. Copy it again.");
  }
}
