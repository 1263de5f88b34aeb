/*
 * Defines the messages with which a client browses, watches, changes and transfers files on the
 * daemon's machine. Most operations are a request and a response that carries its failure in the
 * payload, as an `error` text or as a `status`. Watching differs: the response opens a
 * subscription with the file's present version, and pushes with the same subscription id bring
 * later ones until the client unsubscribes. A version learned in this way or from browsing
 * supplies what a write must name as the expected state. Two lists at the end gather the schemas
 * by direction.
 */
import { z } from "zod";
import { UploadedFileAttachmentSchema } from "./agent-attachments.ts";
import { push, request, response } from "./message.ts";

// Paths are relative to the request's `cwd`, which is "." itself. Bytes travel in binary frames that name the
// request's id; a client that can't take them gets them as text in the answer.

const cwd = z.string();
/**
 * Named like the fields that use them, so that the schemas below can take these in shorthand.
 * Renaming one of these constants would rename the field in the messages.
 */
const path = z.string();
/**
 * Null when nothing went wrong. It is not optional: an answer that leaves the key out doesn't
 * parse.
 */
const error = z.string().nullable();
/**
 * Whether an entry is a file or a directory. ExplorerFileSchema has a `kind` of its own, which
 * tells what a file contains.
 */
const kind = z.enum(["file", "directory"]);

// Browsing

export const FileExplorerEntrySchema = z.object({
  name: z.string(),
  path,
  kind,
  size: z.number(),
  modifiedAt: z.string(),
});
export type FileExplorerEntry = z.infer<typeof FileExplorerEntrySchema>;

/**
 * One directory and its entries, which are flat: an entry that is a directory doesn't bring its
 * own contents, so each level takes another request.
 */
export const FileExplorerDirectorySchema = z.object({ path, entries: z.array(FileExplorerEntrySchema) });
export type FileExplorerDirectory = z.infer<typeof FileExplorerDirectorySchema>;

/**
 * `content` is optional whatever `encoding` says, so the reader has to handle its absence.
 * `revision` is optional too, and a write can then rely on `modifiedAt` alone.
 */
export const ExplorerFileSchema = z.object({
  path,
  kind: z.enum(["text", "image", "binary"]),
  /** How `content` holds the bytes; "none" comes without it. */
  encoding: z.enum(["utf-8", "base64", "none"]),
  content: z.string().optional(),
  mimeType: z.string().optional(),
  size: z.number(),
  modifiedAt: z.string(),
  revision: z.string().optional(),
});
export type ExplorerFile = z.infer<typeof ExplorerFileSchema>;

/**
 * Shared by the request and its answer: "list" asks for a directory's entries, "file" for one
 * file.
 */
const explorerMode = z.enum(["list", "file"]);
export const FileExplorerRequestSchema = request("file_explorer_request", {
  cwd,
  path: path.optional(),
  mode: explorerMode,
  /** Lets the daemon send the file's bytes in binary frames in place of an answer. */
  acceptBinary: z.boolean().optional(),
  maxBytes: z.int().positive().optional(),
});
/**
 * Both `directory` and `file` have to be present, with null in the one that doesn't apply. `path`
 * is required here although the request may leave it out.
 */
export const FileExplorerResponseSchema = response("file_explorer_response", {
  cwd,
  path,
  mode: explorerMode,
  directory: FileExplorerDirectorySchema.nullable(),
  file: ExplorerFileSchema.nullable(),
  error,
});

/**
 * Without `cwd` the request names no directory to search in. A `limit` outside 1 to 100 makes the
 * request invalid; it isn't cut down to fit.
 */
export const DirectorySuggestionsRequestSchema = request("directory_suggestions_request", {
  query: z.string(),
  cwd: cwd.optional(),
  includeFiles: z.boolean().optional(),
  includeDirectories: z.boolean().optional(),
  /** "suffix" finds paths that end with the query. */
  matchMode: z.enum(["fuzzy", "suffix"]).optional(),
  limit: z.int().min(1).max(100).optional(),
});
/**
 * `entries` defaults to an empty list so that an answer with `directories` alone still parses. An
 * empty `entries` therefore doesn't prove that nothing was found: look at `directories` as well.
 */
export const DirectorySuggestionsResponseSchema = response("directory_suggestions_response", {
  /** All that older daemons send. */
  directories: z.array(path),
  entries: z.array(z.object({ path, kind })).default([]),
  error,
});

// Watching and writing a file

export const FileVersionSchema = z.discriminatedUnion("status", [
  z.object({
    status: z.literal("ready"),
    cwd,
    path,
    size: z.int().nonnegative(),
    modifiedAt: z.string(),
    revision: z.string().optional(),
  }),
  z.object({ status: z.literal("missing"), cwd, path }),
  z.object({ status: z.literal("error"), cwd, path, error: z.string() }),
]);
/**
 * Checking `status` narrows the type: size and times exist only on "ready", the error text only on
 * "error". `cwd` and `path` are there in all three.
 */
export type FileVersion = z.infer<typeof FileVersionSchema>;

/**
 * A conflict is a result of its own and not an error: it brings the file's present version, from
 * which a client can show the difference or try again with new expectations.
 */
export const FileWriteResultSchema = z.discriminatedUnion("status", [
  z.object({
    status: z.literal("written"),
    modifiedAt: z.string(),
    size: z.number(),
    revision: z.string().optional(),
  }),
  /** The file was no longer the expected one, and stays as it is now. */
  z.object({ status: z.literal("conflict"), version: FileVersionSchema }),
  z.object({ status: z.literal("error"), error: z.string() }),
]);
export type FileWriteResult = z.infer<typeof FileWriteResultSchema>;

/**
 * The id to use afterwards is the one in the answer, where it is required, and not the one sent
 * here.
 */
export const FileSubscribeRequestSchema = request("fs.file.subscribe.request", {
  cwd,
  path,
  /** Chosen by the client for older daemons only. */
  subscriptionId: z.string().optional(),
});
/**
 * `initial` gives the state at the start, so the client needn't wait for a change to learn whether
 * the file exists.
 */
export const FileSubscribeResponseSchema = response("fs.file.subscribe.response", {
  subscriptionId: z.string(),
  initial: FileVersionSchema,
});
/**
 * Belongs to no request, so the subscription id is what leads it to its watcher. It brings a whole
 * version, not a difference, and a file that vanishes arrives as "missing".
 */
export const FileUpdateSchema = push("fs.file.update", { subscriptionId: z.string(), version: FileVersionSchema });

/**
 * Takes the id from the subscribe answer; the path alone wouldn't tell two subscriptions to one
 * file apart.
 */
export const FileUnsubscribeRequestSchema = request("fs.file.unsubscribe.request", { subscriptionId: z.string() });
export const FileUnsubscribeResponseSchema = response("fs.file.unsubscribe.response", { subscriptionId: z.string() });

/**
 * `expectedModifiedAt` is required, so a client must have seen the file before it can write to it.
 * `content` is text, and there is no field for another encoding.
 */
export const FileWriteRequestSchema = request("fs.file.write.request", {
  cwd,
  path,
  content: z.string(),
  expectedModifiedAt: z.string(),
  expectedRevision: z.string().optional(),
});
/**
 * The outcome lies in `result`, so a conflict or a failed write still arrives as a regular answer.
 */
export const FileWriteResponseSchema = response("fs.file.write.response", { result: FileWriteResultSchema });

// Entries

const entryResponse = { cwd, path, success: z.boolean(), error };

/**
 * The new entry is given as a parent and a name, since it has no path of its own yet; the answer
 * brings that path, or null.
 */
export const FileEntryCreateRequestSchema = request("fs.entry.create.request", {
  cwd,
  parentPath: path,
  name: z.string(),
  kind,
});
export const FileEntryCreateResponseSchema = response("fs.entry.create.response", {
  cwd,
  parentPath: path,
  path: path.nullable(),
  success: z.boolean(),
  error,
});

/**
 * `name` is a name and not a path to move to. In the answer `path` is the field for the old place
 * and `renamedPath` for the new one.
 */
export const FileEntryRenameRequestSchema = request("fs.entry.rename.request", { cwd, path, name: z.string() });
export const FileEntryRenameResponseSchema = response("fs.entry.rename.response", {
  ...entryResponse,
  renamedPath: path.nullable(),
});

/**
 * The client proposes no name for the copy and learns it from `duplicatedPath`.
 */
export const FileEntryDuplicateRequestSchema = request("fs.entry.duplicate.request", { cwd, path });
export const FileEntryDuplicateResponseSchema = response("fs.entry.duplicate.response", {
  ...entryResponse,
  duplicatedPath: path.nullable(),
});

export const FileEntryDeleteRequestSchema = request("fs.entry.delete.request", { cwd, path });
/**
 * Uses the shared fields as they are, since a deleted entry leaves no new path to report.
 */
export const FileEntryDeleteResponseSchema = response("fs.entry.delete.response", entryResponse);

// Download and upload

export const FileDownloadTokenRequestSchema = request("file_download_token_request", { cwd, path });
/**
 * Brings a token for the download and not the bytes. The four fields about the file may be null,
 * but none may be left out.
 */
export const FileDownloadTokenResponseSchema = response("file_download_token_response", {
  cwd,
  path,
  token: z.string().nullable(),
  fileName: z.string().nullable(),
  mimeType: z.string().nullable(),
  size: z.number().nullable(),
  error,
});

/** The daemon chooses where the file goes, and says so. */
export const FileUploadRequestSchema = request("file.upload.request", {
  fileName: z.string().min(1),
  mimeType: z.string().min(1),
  size: z.int().nonnegative(),
  modifiedAt: z.string(),
});
/**
 * `file` has the shape of an uploaded attachment, so it can go into an agent's attachments as it
 * is. It is null when there is no file to name.
 */
export const FileUploadResponseSchema = response("file.upload.response", {
  file: UploadedFileAttachmentSchema.nullable(),
  error,
});

/**
 * What the client sends. `as const` keeps the exact tuple, so that each schema's own type
 * survives; a new request has to be added here as well as defined above.
 */
export const fileInboundMessages = [
  FileExplorerRequestSchema,
  DirectorySuggestionsRequestSchema,
  FileSubscribeRequestSchema,
  FileUnsubscribeRequestSchema,
  FileWriteRequestSchema,
  FileEntryCreateRequestSchema,
  FileEntryRenameRequestSchema,
  FileEntryDuplicateRequestSchema,
  FileEntryDeleteRequestSchema,
  FileDownloadTokenRequestSchema,
  FileUploadRequestSchema,
] as const;

/**
 * What the daemon sends: the answers, and with them the one push, FileUpdateSchema.
 */
export const fileOutboundMessages = [
  FileExplorerResponseSchema,
  DirectorySuggestionsResponseSchema,
  FileSubscribeResponseSchema,
  FileUnsubscribeResponseSchema,
  FileUpdateSchema,
  FileWriteResponseSchema,
  FileEntryCreateResponseSchema,
  FileEntryRenameResponseSchema,
  FileEntryDuplicateResponseSchema,
  FileEntryDeleteResponseSchema,
  FileDownloadTokenResponseSchema,
  FileUploadResponseSchema,
] as const;
