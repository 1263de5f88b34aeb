import { z } from "zod";
import { isRecord } from "@/base/is-record";
import { ServerIdSchema } from "@/protocol/server-id";
import { hostConnectionEquals, normalizeStoredConnection, type HostConnection } from "../hosts/host-connection";
import { isPlaceholderServerId, normalizeStoredHostProfile, type HostProfile } from "../hosts/host-profile";

const knownKinds = new Set(["directTcp", "directSocket", "directPipe", "remoteSsh", "relay"]);

/** A way to a host that came after this version. */
const NewerConnectionSchema = z.looseObject({ type: z.string().refine((type) => !knownKinds.has(type)) });
const isNewer = (connection: unknown) => NewerConnectionSchema.safeParse(connection).success;

const HostRecordSchema = z.looseObject({ serverId: ServerIdSchema, connections: z.array(z.unknown()) });
type HostRecord = z.infer<typeof HostRecordSchema>;

export interface SavedHost {
  serverId: string;
  /** As it is stored, with whatever a newer version keeps there. */
  record: HostRecord;
  /** Null when only a newer version can reach the host. */
  profile: HostProfile | null;
}

/** Null for what can't be used, or has a placeholder's id and should not have been saved. */
export function readHostRecord(stored: unknown): SavedHost | null {
  const record = HostRecordSchema.safeParse(stored).data;
  if (!record || isPlaceholderServerId(record.serverId)) return null;
  const profile = normalizeStoredHostProfile(record);
  return profile || record.connections.some(isNewer) ? { serverId: record.serverId, record, profile } : null;
}

/** The fields that have changed here. */
function changesOf(ours: object, before: object | undefined): Record<string, unknown> {
  const old: Readonly<Record<string, unknown>> = { ...before };
  return Object.fromEntries(Object.entries(ours).filter(([field, value]) => value !== old[field]));
}

/**
 * The record of a host with what we have changed in ours since, and with no password. All the rest stays as another
 * window or a newer version has left it, also within the appearance and the connections.
 */
export function updateHostRecord({ record, profile }: SavedHost, ours: HostProfile, before: HostProfile | undefined) {
  const changes = changesOf(ours, before);
  const stored = isRecord(record["appearance"]) ? record["appearance"] : {};
  return {
    ...profile,
    ...record,
    ...changes,
    password: undefined,
    appearance: { ...profile?.appearance, ...stored, ...changesOf(ours.appearance, before?.appearance) },
    connections: updateConnections(
      record.connections,
      changes["connections"] ? ours.connections : profile?.connections,
    ),
  };
}

function updateConnections(stored: readonly unknown[], connections: readonly HostConnection[] = []): unknown[] {
  const known = stored.map((record) => ({ record, connection: normalizeStoredConnection(record) }));
  const find = (wanted: HostConnection) =>
    known.find(({ connection }) => connection && hostConnectionEquals(connection, wanted))?.record;
  // Direct connections used to carry the password.
  const kept = connections.map((each) => Object.assign({}, each, find(each), { password: undefined }));
  return [...kept, ...stored.filter(isNewer)];
}
