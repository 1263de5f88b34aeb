import { z } from "zod";
import { firstOfEach } from "@/base/first-of-each";
import { ServerIdSchema } from "@/protocol/server-id";
import { normalizeStoredHostAppearance, type HostAppearance } from "./host-appearance";
import { normalizeStoredConnection, type HostConnection } from "./host-connection";

/** A saved host: one daemon and the ways to reach it. Never changed in place. */
export interface HostProfile {
  /** What the daemon calls itself; until it has said so, a placeholder. */
  serverId: string;
  /** Never an empty text. Kept apart from the rest: see `device/secret-store`. */
  password?: string;
  /** The server id until a name is chosen. */
  label: string;
  appearance: HostAppearance;
  lifecycle: Record<string, never>;
  /** At least one. */
  connections: readonly HostConnection[];
  preferredConnectionId: string | null;
  /** ISO 8601, as all times here. */
  createdAt: string;
  updatedAt: string;
}

export const defaultLifecycle = (): HostProfile["lifecycle"] => ({});

/** Placeholder ids are never saved. */
export function isPlaceholderServerId(serverId: string): boolean {
  return serverId.startsWith("local:");
}

export function normalizeHostLabel(label: string | undefined, serverId: string): string {
  return label?.trim() || serverId;
}

const text = z.string().optional().catch(undefined);
const time = z.iso.datetime({ offset: true }).optional().catch(undefined);

/** Takes what it knows of a record that a newer version has written, since a new field must not cost anyone a host. */
const StoredHostProfileSchema = z.object({
  serverId: ServerIdSchema,
  password: text,
  label: text,
  appearance: z.unknown().optional(),
  connections: z.array(z.unknown()),
  preferredConnectionId: text,
  createdAt: time,
  updatedAt: time,
});

/** Read each record by itself, with `normalizeStoredHostProfile`: one that is broken must not cost the others. */
export const StoredHostRegistrySchema = z.array(z.unknown());

/** Hosts used to keep their password in the open, on themselves or on a direct connection. */
const LegacyPasswordSchema = z.object({ type: z.literal("directTcp"), password: z.string().min(1) });

/** The host in one stored record; null when the record names no daemon or no way to it that this version knows. */
export function normalizeStoredHostProfile(value: unknown): HostProfile | null {
  const stored = StoredHostProfileSchema.safeParse(value).data;
  if (!stored) return null;
  const usable = stored.connections.map(normalizeStoredConnection).filter((connection) => connection !== null);
  // "127.0.0.1" and "localhost" are two until they are read: removing one of them would remove both.
  const connections = firstOfEach(usable, ({ id }) => id);
  const [first] = connections;
  if (!first) return null;

  const legacyPasswords = stored.connections.map((each) => LegacyPasswordSchema.safeParse(each).data?.password);
  const password = stored.password ?? legacyPasswords.find(Boolean);
  const preferred = connections.find(({ id }) => id === stored.preferredConnectionId) ?? first;
  const now = new Date().toISOString();
  return {
    serverId: stored.serverId,
    ...(password && { password }),
    label: normalizeHostLabel(stored.label, stored.serverId),
    appearance: normalizeStoredHostAppearance(stored.appearance),
    lifecycle: defaultLifecycle(),
    connections,
    preferredConnectionId: preferred.id,
    createdAt: stored.createdAt ?? now,
    updatedAt: stored.updatedAt ?? now,
  };
}
