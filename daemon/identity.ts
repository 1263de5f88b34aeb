import { fromByteArray, toByteArray } from "base64-js";
import { join } from "node:path";
import { z } from "zod";
import { newId } from "../src/base/random.ts";
import { keyPairOf, newKeyPair, type KeyPair } from "../src/protocol/wire/noise-nk.ts";
import { JsonFile } from "./world/json-file.ts";

/** Who this daemon is: the same after every start. */
export interface Identity {
  serverId: string;
  /** Proves to clients beyond a relay that it is this daemon which answers. */
  keyPair: KeyPair;
  /** Ruvak's own. */
  version: string | null;
}

const IdentitySchema = z.object({ serverId: z.string().min(1), secretKeyB64: z.base64() });

const packageFile = new JsonFile(join(import.meta.dirname, "../package.json"), z.object({ version: z.string() }));

export async function loadIdentity(home: string): Promise<Identity> {
  const version = (await packageFile.read())?.version ?? null;
  const file = new JsonFile(join(home, "identity.json"), IdentitySchema);
  const saved = await file.read();
  if (saved) return { serverId: saved.serverId, keyPair: keyPairOf(toByteArray(saved.secretKeyB64)), version };
  const identity = { serverId: newId(), keyPair: newKeyPair(), version };
  await file.write({ serverId: identity.serverId, secretKeyB64: fromByteArray(identity.keyPair.secretKey) });
  return identity;
}
