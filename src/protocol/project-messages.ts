/*
 * Defines the messages by which a client lists, adds, changes and configures projects, and opens
 * files in the host's editors. Requests and their answers are built in pairs from shared field
 * schemas, and the two lists at the end gather them by direction. Most answers report failure
 * through a nullable error text, but the config file's answers and the repository search are
 * unions whose discriminator decides which fields are present.
 */
import { z } from "zod";
import { DirectorySyncCursorSchema, DirectorySyncResultSchema, directoryChangeFields } from "./directory-pages.ts";
import { envelope, request, response } from "./message.ts";
import { ProjectConfigRpcErrorSchema, RuvakConfigRawSchema, RuvakConfigRevisionSchema } from "./project-config.ts";
import {
  ProjectIconPayloadSchema,
  ProjectIconSourceSchema,
  WorkspaceProjectDescriptorPayloadSchema,
} from "./project-records.ts";
import { recordList } from "./record-list.ts";
import { WorkspaceDescriptorPayloadSchema } from "./workspace-records.ts";

/**
 * These shared schemas are mostly used as shorthand properties, so their names are also the keys
 * in the messages: renaming one changes the protocol.
 */
const cwd = z.string();
const projectId = z.string();
const project = WorkspaceProjectDescriptorPayloadSchema.nullable();
/**
 * Nullable but not optional: an answer that succeeded must still carry `error: null`, or it fails
 * to parse.
 */
const error = z.string().nullable();

// The list

export const ProjectListRequestSchema = request("project.list.request", {
  sync: DirectorySyncCursorSchema.optional(),
});
export const ProjectListResponseSchema = response("project.list.response", {
  projects: recordList(WorkspaceProjectDescriptorPayloadSchema),
  sync: DirectorySyncResultSchema.optional(),
});

const projectChange = { subscriptionId: z.string().optional(), ...directoryChangeFields };
/**
 * An upsert brings the whole descriptor, a removal only the ID. The shared change fields are
 * spread into both kinds, so a field added there reaches both.
 */
export const ProjectUpdateMessageSchema = envelope(
  "project.update",
  z.discriminatedUnion("kind", [
    z.object({ kind: z.literal("upsert"), project: WorkspaceProjectDescriptorPayloadSchema, ...projectChange }),
    z.object({ kind: z.literal("remove"), projectId, ...projectChange }),
  ]),
);

// Adding

const openErrorCode = z.literal("directory_not_found").nullish().catch(null);

/** Opens a workspace for the directory; "project.add.request" adds the project alone. */
export const OpenProjectRequestMessageSchema = request("open_project_request", { cwd });
/**
 * An unknown `errorCode` reads as null and doesn't make the whole answer fail. The code itself is
 * lost by that, so `error` is what is left to tell the user.
 */
export const OpenProjectResponseMessageSchema = response("open_project_response", {
  workspace: WorkspaceDescriptorPayloadSchema.nullable(),
  error,
  errorCode: openErrorCode,
});

export const ProjectAddRequestSchema = request("project.add.request", { cwd });
export const ProjectAddResponseSchema = response("project.add.response", {
  project,
  error,
  errorCode: openErrorCode,
});

/** The codes that are known; a newer daemon may answer with others. */
export const ProjectCreateDirectoryErrorCodeSchema = z.enum([
  "invalid_name",
  "parent_directory_not_found",
  "directory_exists",
  "permission_denied",
  "registration_failed",
  "filesystem_error",
]);
export type ProjectCreateDirectoryErrorCode = z.infer<typeof ProjectCreateDirectoryErrorCodeSchema>;

export const ProjectCreateDirectoryRequestSchema = request("project.create_directory.request", {
  parentPath: z.string(),
  name: z.string(),
});
/**
 * `errorCode` is a plain string here, not the enum, so an unknown code gets through unchanged.
 * Check it against the enum before treating it as a known one.
 */
export const ProjectCreateDirectoryResponseSchema = response("project.create_directory.response", {
  directoryPath: z.string().nullable(),
  project,
  error,
  errorCode: z.string().nullable(),
});

/**
 * The minimum of three characters for `nameWithOwner` just fits the shortest owner and name, as in
 * "a/b". An entry that breaks one of these rules fails the whole search answer, because the list
 * is a plain array.
 */
export const GithubRepositorySchema = z.object({
  id: z.string().min(1),
  name: z.string().min(1),
  nameWithOwner: z.string().min(3),
  description: z.string().nullable(),
  visibility: z.enum(["public", "private", "internal"]),
  updatedAt: z.string(),
  cloneUrl: z.string().min(3),
});
export type GithubRepository = z.infer<typeof GithubRepositorySchema>;

/**
 * Without a `limit` the field stays undefined; the schema fills in no default, so whoever handles
 * the request has to choose one.
 */
export const WorkspaceGithubSearchRepositoriesRequestSchema = request("workspace.github.search_repositories.request", {
  query: z.string(),
  limit: z.int().min(1).max(50).optional(),
});
const repositorySearch = { requestId: z.string(), repositories: z.array(GithubRepositorySchema) };
/**
 * Branch on `status`, not on `available`: that is true for "error" as well as for "success".
 * `repositories` is required in each case, so a failed search must still send an array, which may
 * be empty.
 */
export const WorkspaceGithubSearchRepositoriesResponseSchema = envelope(
  "workspace.github.search_repositories.response",
  z.discriminatedUnion("status", [
    z.object({
      status: z.literal("success"),
      available: z.literal(true),
      error: z.null(),
      ...repositorySearch,
    }),
    /** The host lacks the forge's command-line tool. */
    z.object({
      status: z.literal("unavailable"),
      reason: z.literal("gh_missing"),
      available: z.literal(false),
      error: z.string(),
      ...repositorySearch,
    }),
    z.object({
      status: z.literal("unauthenticated"),
      available: z.literal(false),
      error: z.string(),
      ...repositorySearch,
    }),
    z.object({
      status: z.literal("error"),
      available: z.literal(true),
      error: z.string(),
      ...repositorySearch,
    }),
  ]),
);

export const ProjectGithubCloneProtocolSchema = z.enum(["https", "ssh"]);
export type ProjectGithubCloneProtocol = z.infer<typeof ProjectGithubCloneProtocolSchema>;

/** A name with its owner, or a URL. */
const repo = z.string().trim().min(3);
/**
 * Both texts are trimmed before their length is checked, and the parsed request holds the trimmed
 * form: " a/b " arrives as "a/b", while a target directory of blanks is refused.
 */
export const ProjectGithubCloneRequestSchema = request("project.github.clone.request", {
  repo,
  cloneProtocol: ProjectGithubCloneProtocolSchema.optional(),
  targetDirectory: z.string().trim().min(1),
});
export const ProjectGithubCloneResponseSchema = response("project.github.clone.response", {
  repo,
  checkoutPath: z.string().nullable(),
  project,
  error,
});

// Changing

export const ProjectRenameRequestSchema = request("project.rename.request", {
  projectId,
  customName: z.string().nullable(),
});
/**
 * `customName` may be null but must be present. An empty string passes too, so the schema doesn't
 * settle what a blank name means.
 */
export const ProjectRenameResponsePayloadSchema = z.object({
  requestId: z.string(),
  projectId,
  accepted: z.boolean(),
  customName: z.string().nullable(),
  error,
});
export const ProjectRenameResponseSchema = envelope("project.rename.response", ProjectRenameResponsePayloadSchema);

export const ProjectRemoveRequestSchema = request("project.remove.request", { projectId });
/**
 * An answer without `removedWorkspaceIds` parses to an empty list, so readers can loop over it
 * without checking for undefined.
 */
export const ProjectRemoveResponsePayloadSchema = z.object({
  requestId: z.string(),
  projectId,
  accepted: z.boolean(),
  removedWorkspaceIds: z.array(z.string()).default([]),
  error,
});
export const ProjectRemoveResponseSchema = envelope("project.remove.response", ProjectRemoveResponsePayloadSchema);

// Icons

export const ProjectIconSetRequestSchema = request("project.icon.set.request", {
  projectId,
  source: ProjectIconSourceSchema,
});
export const ProjectIconSetResponseSchema = response("project.icon.set.response", {
  projectId,
  accepted: z.boolean(),
  error,
});

export const ProjectIconGetRequestSchema = request("project.icon.get.request", { projectId });
/**
 * `icon` and `error` are nullable independently of each other. A null icon alone is therefore no
 * sign of failure; look at `error` for that.
 */
export const ProjectIconGetResponseSchema = response("project.icon.get.response", {
  projectId,
  icon: ProjectIconPayloadSchema.nullable(),
  error,
});

/** For daemons without custom icons. */
export const ProjectIconRequestSchema = request("project_icon_request", { cwd });
/**
 * The answer repeats the directory, not a project ID, so that is the key by which to match the
 * icon.
 */
export const ProjectIconResponseSchema = response("project_icon_response", {
  cwd,
  icon: ProjectIconPayloadSchema.nullable(),
  error,
});

// Editors on the host

const editorId = z.string().trim().min(1);
export const ListAvailableEditorsRequestSchema = request("list_available_editors_request");
/**
 * Editor IDs are trimmed and must not be blank. One blank ID makes the whole list fail.
 */
export const ListAvailableEditorsResponseSchema = response("list_available_editors_response", {
  editors: z.array(z.object({ id: editorId, label: z.string() })),
  error,
});

/**
 * `editorId` goes through the same trimming as the IDs in the list, so an ID taken from there
 * matches. `path` is passed on exactly as given, and an absent `mode` stays undefined.
 */
export const OpenInEditorRequestSchema = request("open_in_editor_request", {
  path: z.string(),
  editorId,
  mode: z.enum(["open", "reveal"]).optional(),
  cwd: cwd.optional(),
});
export const OpenInEditorResponseSchema = response("open_in_editor_response", { error });

// The config file

const configAnswer = { requestId: z.string(), repoRoot: z.string() };
/**
 * Reading and writing share this failure. Its `error` is an object with a code, not a text, and
 * for a stale file it also carries the revision that is there now, or null.
 */
const configFailure = z.object({ ok: z.literal(false), ...configAnswer, error: ProjectConfigRpcErrorSchema });
/** True when worktrees that start from a base branch will not see the file's setup yet. */
const hasUncommittedWorktreeSetupChanges = z.boolean().optional();

export const ReadProjectConfigRequestMessageSchema = request("read_project_config_request", { repoRoot: z.string() });
/**
 * The schema doesn't tie the two nulls together: it would also accept a config without a revision,
 * so the sender has to keep them in step.
 */
export const ReadProjectConfigResponseMessageSchema = envelope(
  "read_project_config_response",
  z.discriminatedUnion("ok", [
    z.object({
      ok: z.literal(true),
      ...configAnswer,
      /** Both are null when there is no file. */
      config: RuvakConfigRawSchema.nullable(),
      revision: RuvakConfigRevisionSchema.nullable(),
      hasUncommittedWorktreeSetupChanges,
    }),
    configFailure,
  ]),
);

/**
 * The raw schema keeps keys it doesn't know, so a client can send back a file with newer settings
 * intact. An `expectedRevision` of null matches what a read reports when there is no file.
 */
export const WriteProjectConfigRequestMessageSchema = request("write_project_config_request", {
  repoRoot: z.string(),
  config: RuvakConfigRawSchema,
  /** The state that was edited: if the file has another by now, nothing is written. */
  expectedRevision: RuvakConfigRevisionSchema.nullable(),
});
/**
 * Unlike after a read, neither `config` nor `revision` may be null, since a successful write
 * leaves a file behind. The returned revision is the one to base the next edit on.
 */
export const WriteProjectConfigResponseMessageSchema = envelope(
  "write_project_config_response",
  z.discriminatedUnion("ok", [
    z.object({
      ok: z.literal(true),
      ...configAnswer,
      config: RuvakConfigRawSchema,
      revision: RuvakConfigRevisionSchema,
      hasUncommittedWorktreeSetupChanges,
    }),
    configFailure,
  ]),
);

/**
 * A new request has to be added here by hand; defining its schema doesn't enlist it. `as const`
 * keeps the exact tuple, so each member's own type survives.
 */
export const projectInboundMessages = [
  ProjectListRequestSchema,
  OpenProjectRequestMessageSchema,
  ProjectAddRequestSchema,
  ProjectCreateDirectoryRequestSchema,
  WorkspaceGithubSearchRepositoriesRequestSchema,
  ProjectGithubCloneRequestSchema,
  ProjectRenameRequestSchema,
  ProjectRemoveRequestSchema,
  ProjectIconSetRequestSchema,
  ProjectIconGetRequestSchema,
  ProjectIconRequestSchema,
  ListAvailableEditorsRequestSchema,
  OpenInEditorRequestSchema,
  ReadProjectConfigRequestMessageSchema,
  WriteProjectConfigRequestMessageSchema,
] as const;

/**
 * Holds one more entry than the requests have, because "project.update" answers none of them. The
 * other entries follow the order of the list above, which makes a forgotten one easy to spot.
 */
export const projectOutboundMessages = [
  ProjectListResponseSchema,
  ProjectUpdateMessageSchema,
  OpenProjectResponseMessageSchema,
  ProjectAddResponseSchema,
  ProjectCreateDirectoryResponseSchema,
  WorkspaceGithubSearchRepositoriesResponseSchema,
  ProjectGithubCloneResponseSchema,
  ProjectRenameResponseSchema,
  ProjectRemoveResponseSchema,
  ProjectIconSetResponseSchema,
  ProjectIconGetResponseSchema,
  ProjectIconResponseSchema,
  ListAvailableEditorsResponseSchema,
  OpenInEditorResponseSchema,
  ReadProjectConfigResponseMessageSchema,
  WriteProjectConfigResponseMessageSchema,
] as const;
