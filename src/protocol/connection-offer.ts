import { utf8ToBytes } from "@noble/ciphers/utils.js";
import { fromByteArray, toByteArray } from "base64-js";
import { z } from "zod";
import { ServerIdSchema } from "./server-id.ts";

declare const TextDecoder: new (label: string, options: { fatal: boolean }) => { decode(bytes: Uint8Array): string };

/** What a daemon shows, as a link or a QR code, to be reached through a relay. Holds no secret. */
export const ConnectionOfferV2Schema = z.object({
  v: z.literal(2),
  serverId: ServerIdSchema,
  /** What people call the machine. Anybody can write it: it proves nothing. */
  hostname: z.string().optional(),
  /** The 32 bytes of the key with which only this daemon can answer. */
  daemonPublicKeyB64: z.string().min(1),
  relay: z.object({
    /** Host and port. */
    endpoint: z.string().min(1),
    /** When left out, the endpoint decides. */
    useTls: z.boolean().optional(),
  }),
});
export type ConnectionOfferV2 = z.infer<typeof ConnectionOfferV2Schema>;
export { ConnectionOfferV2Schema as ConnectionOfferSchema };

const marker = "#offer=";

export function buildConnectionOfferUrl(pageUrl: string, offer: ConnectionOfferV2): string {
  const payload = fromByteArray(utf8ToBytes(JSON.stringify(offer)));
  return pageUrl + marker + payload.replaceAll("+", "-").replaceAll("/", "_").replaceAll("=", "");
}

/** The offer in a text; null when there is none. Throws when there is one that can't be read. */
export function parseConnectionOfferFromUrl(text: string): ConnectionOfferV2 | null {
  const start = text.indexOf(marker);
  const payload = start < 0 ? "" : text.slice(start + marker.length).trim();
  return payload ? ConnectionOfferV2Schema.parse(decodeOfferFragmentPayload(payload)) : null;
}

/** The JSON value in what follows "#offer=", not validated yet. */
export function decodeOfferFragmentPayload(payload: string): unknown {
  return JSON.parse(decodeBase64UrlToUtf8(payload));
}

function decodeBase64UrlToUtf8(encoded: string): string {
  const base64 = encoded.replaceAll("-", "+").replaceAll("_", "/");
  const padded = base64.padEnd(Math.ceil(base64.length / 4) * 4, "=");
  // The decoder reads any character as some value.
  if (!/^[A-Za-z0-9+/]*={0,2}$/.test(padded)) throw new Error("This is not valid base64");
  return new TextDecoder("utf-8", { fatal: true }).decode(toByteArray(padded));
}
