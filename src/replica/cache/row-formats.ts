/*
 * Turns records into the JSON payload of a row and back. Reading goes through JSON.parse and a
 * schema, and for agents, workspaces and projects also through an id check, before the value in
 * use is built. Each step throws on failure, and ReplicaCache answers by treating the row as not
 * there.
 */
import type { z } from "zod";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import {
  normalizeProjectDescriptor,
  normalizeWorkspaceDescriptor,
  type ProjectDescriptor,
  type WorkspaceDescriptor,
} from "@/session/workspace-descriptors";
import type { ReplicaRow } from "./row-store";
import { deserializeAgent, serializeAgent, StoredAgentSchema } from "./stored-agent";
import {
  serializeProject,
  serializeWorkspace,
  StoredCheckpointSchema,
  StoredProjectSchema,
  StoredWorkspaceSchema,
  type DirectoryCheckpoint,
} from "./stored-directory";
import { deserializeTimeline, serializeTimeline, StoredTimelineSchema, type StoredTimeline } from "./stored-timeline";

/**
 * Also the upsert half of DirectoryMutation, so timelines and checkpoints cannot be committed that
 * way.
 */
export type DirectoryRecord =
  | { kind: "agent"; value: AgentSnapshot }
  | { kind: "workspace"; value: WorkspaceDescriptor }
  | { kind: "project"; value: ProjectDescriptor };

export type ReplicaRecord =
  | DirectoryRecord
  | { kind: "timeline"; value: StoredTimeline }
  | { kind: "checkpoint"; value: DirectoryCheckpoint };

/**
 * Takes only kind and value, so the type and id of an upsert mutation stay out of the payload.
 */
export function serializeRecord({ kind, value }: ReplicaRecord): string {
  switch (kind) {
    case "agent":
      return JSON.stringify(serializeAgent(value));
    case "workspace":
      return JSON.stringify(serializeWorkspace(value));
    case "project":
      return JSON.stringify(serializeProject(value));
    case "timeline":
      return JSON.stringify(serializeTimeline(value));
    case "checkpoint":
      return JSON.stringify({ version: 1, cursors: value });
  }
}

function parse<Schema extends z.ZodType>(schema: Schema, { payload }: ReplicaRow): z.output<Schema> {
  return schema.parse(JSON.parse(payload));
}

/**
 * A row filed under "a" whose record says "b" would otherwise be given out as "a".
 */
function assertRowId({ kind, id }: ReplicaRow, recordId: string): void {
  if (recordId !== id) throw new Error(`Replica ${kind} row id mismatch`);
}

// The parsers below fail for a row that is not exactly as it is written today.

export function parseAgentRow(row: ReplicaRow): AgentSnapshot {
  const stored = parse(StoredAgentSchema, row);
  assertRowId(row, stored.snapshot.id);
  // The host comes from the row, so rows moved to a new host id yield agents of that host.
  return deserializeAgent(row.serverId, stored);
}

export function parseWorkspaceRow(row: ReplicaRow): WorkspaceDescriptor {
  const stored = parse(StoredWorkspaceSchema, row);
  assertRowId(row, stored.id);
  return normalizeWorkspaceDescriptor(stored);
}

export function parseProjectRow(row: ReplicaRow): ProjectDescriptor {
  const stored = parse(StoredProjectSchema, row);
  assertRowId(row, stored.projectId);
  return normalizeProjectDescriptor(stored);
}

/**
 * Does not compare ids; readTimeline checks the agentId itself.
 */
export const parseTimelineRow = (row: ReplicaRow) => deserializeTimeline(parse(StoredTimelineSchema, row));

export const parseCheckpointRow = (row: ReplicaRow) => parse(StoredCheckpointSchema, row).cursors;
