/*
 * Turns the records of workspaces and projects that arrive from a host into those that the session
 * keeps. Fields that may be absent become null or an empty list, names are cut, and ids, paths and
 * times get one form. What serves only the exchange is taken out before the rest is copied.
 */
import { cutName } from "../base/cut-name.ts";
import type { WorkspaceProjectDescriptorPayload } from "../protocol/project-records.ts";
import type { WorkspaceDescriptorPayload } from "../protocol/workspace-records.ts";
import { parseTime } from "./parse-time.ts";
import { normalizeWorkspaceOpaqueId, normalizeWorkspacePath } from "./workspace-identity.ts";

/**
 * Takes away undefined, so that null is the one way to say that such a field has no value.
 */
type Present<Value> = Exclude<Value, undefined>;
/** What may be left out on the wire, and is null here. */
type NullInPlaceOfAbsent =
  | "projectCustomName"
  | "projectCustomIconRevision"
  | "title"
  | "pinnedAt"
  | "archivingAt"
  | "diffStat";
/**
 * The first two are dropped for good. The other two are declared again below, in the form that
 * they have here.
 */
type WireOnly = "activityAt" | "syncSeq" | "statusEnteredAt" | "labels";

/**
 * Going through the names of the union makes each of these fields required, so a normalizer that
 * forgets one doesn't compile.
 */
export type WorkspaceDescriptor = Omit<WorkspaceDescriptorPayload, NullInPlaceOfAbsent | WireOnly> & {
  [Field in NullInPlaceOfAbsent]: Present<WorkspaceDescriptorPayload[Field]> | null;
} & {
  /** The names of the labels that it has. */
  labels: string[];
  statusEnteredAt: Date | null;
};

/** Makes a new record each time; the store keeps the one that it has when nothing in it changed. */
export function normalizeWorkspaceDescriptor(workspace: WorkspaceDescriptorPayload): WorkspaceDescriptor {
  // Taken out by name, because the spread below would carry them into the record.
  const { activityAt: _activityAt, syncSeq: _syncSeq, ...fields } = workspace;
  // The spread has to stand first, as the later fields overwrite its raw values. A blank id stays
  // as it came, and a blank directory becomes an empty string. The scripts are copied one by one,
  // so the record shares none of these objects with the payload.
  return {
    ...fields,
    id: normalizeWorkspaceOpaqueId(workspace.id) ?? workspace.id,
    projectDisplayName: cutName(workspace.projectDisplayName),
    projectCustomName: cutName(workspace.projectCustomName ?? null),
    projectCustomIconRevision: workspace.projectCustomIconRevision ?? null,
    workspaceDirectory: normalizeWorkspacePath(workspace.workspaceDirectory) ?? "",
    name: cutName(workspace.name),
    title: cutName(workspace.title ?? null),
    pinnedAt: workspace.pinnedAt ?? null,
    labels: workspace.labels ?? [],
    statusEnteredAt: parseTime(workspace.statusEnteredAt),
    archivingAt: workspace.archivingAt ?? null,
    diffStat: workspace.diffStat ?? null,
    scripts: (workspace.scripts ?? []).map((script) => ({ ...script })),
  };
}

/**
 * These four are left out of the wire's type, three of them to come back as required fields that
 * may be null.
 */
export interface ProjectDescriptor extends Omit<
  WorkspaceProjectDescriptorPayload,
  "projectKey" | "projectCustomName" | "projectCustomIconRevision" | "syncSeq"
> {
  /** The same repository has the same key on every host. */
  projectKey: string | null;
  projectCustomName: string | null;
  projectCustomIconRevision: string | null;
}

export function normalizeProjectDescriptor(project: WorkspaceProjectDescriptorPayload): ProjectDescriptor {
  // `syncSeq` must not reach the result through the spread.
  const { syncSeq: _syncSeq, ...fields } = project;
  return {
    ...fields,
    projectKey: project.projectKey ?? null,
    projectDisplayName: cutName(project.projectDisplayName),
    projectCustomName: cutName(project.projectCustomName ?? null),
    projectCustomIconRevision: project.projectCustomIconRevision ?? null,
  };
}
