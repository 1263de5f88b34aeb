import { join } from "node:path";
import { binaryFileKind } from "../../src/client/files/explorer-file.ts";
import type { ExplorerFile, FileVersion } from "../../src/protocol/file-messages.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { atIntervals } from "../world/files/at-intervals.ts";
import { createEntry, deleteEntry, duplicateEntry, listEntries, renameEntry } from "../world/files/entries.ts";
import { describeFileError } from "../world/files/file-error.ts";
import { readVersion, writeText } from "../world/files/file-version.ts";
import { keepUpload } from "../world/files/keep-upload.ts";
import { findMimeType } from "../world/files/mime-type.ts";
import { readFile, type ReadFile } from "../world/files/read-file.ts";
import { suggestPaths } from "../world/files/suggest-paths.ts";
import { watchFile } from "../world/files/watch-file.ts";
import { LiveValue } from "../world/live-value.ts";

const chunkSize = 128 * 1024;
/** Clients read the whole file after each. */
const UPDATE_INTERVAL_MS = 1000;

function* cut(bytes: Uint8Array): Generator<Uint8Array> {
  for (let start = 0; start < bytes.length; start += chunkSize) yield bytes.subarray(start, start + chunkSize);
}

/** For clients that take no binary frames. */
function describeFile(path: string, { metadata, bytes }: ReadFile): ExplorerFile {
  const { mime: mimeType, encoding, ...version } = metadata;
  const isText = encoding === "utf-8";
  const content = bytes.toString(isText ? "utf8" : "base64");
  const kind = binaryFileKind(mimeType, encoding);
  return { path, kind, mimeType, ...version, encoding: isText ? "utf-8" : "base64", content };
}

/** Carries a failure in the answer, where clients look for it. */
async function attempt<Result>(act: () => Promise<Result>) {
  try {
    return { result: await act(), success: true, error: null };
  } catch (error) {
    return { result: null, success: false, error: describeFileError(error) };
  }
}

export const files: MessageFamily = {
  features: ["workspaceFileEditing", "fsEntryOps", "fsEntryDuplicate"],
  handlers: {
    async file_explorer_request({ cwd, path = ".", mode, acceptBinary, maxBytes }, { sendFile }) {
      const answer = { cwd, path, mode, directory: null, file: null, error: null };
      try {
        if (mode === "list") return { ...answer, directory: await listEntries(cwd, path) };
        const file = await readFile({ cwd, path }, maxBytes);
        const isWhole = file.bytes.length === file.metadata.size;
        // Who has named a limit sees by the size that it is too large.
        if (!isWhole && !(acceptBinary && maxBytes)) return { ...answer, error: "File is too large to display" };
        if (!acceptBinary) return { ...answer, file: describeFile(path, file) };
        await sendFile(file.metadata, cut(file.bytes));
        return undefined;
      } catch (error) {
        return { ...answer, error: describeFileError(error) };
      }
    },
    async directory_suggestions_request(wanted) {
      const { result, error } = await attempt(() => suggestPaths(wanted));
      const entries = result ?? [];
      const directories = entries.filter(({ kind }) => kind === "directory").map(({ path }) => path);
      return { directories, entries, error };
    },

    async "fs.file.subscribe.request"({ cwd, path, subscriptionId: olderId = "file" }, { subscribe }) {
      const version = new LiveValue(() => readVersion({ cwd, path }));
      const subscriptionId: string = subscribe((push) => {
        const updates = atIntervals(UPDATE_INTERVAL_MS, (news: FileVersion) =>
          push({ type: "fs.file.update", payload: { subscriptionId, version: news } }),
        );
        const unfollow = version.follow(
          (onChange) => watchFile({ cwd, path }, onChange),
          (news) => updates.tell(news),
        );
        return () => {
          unfollow();
          updates.end();
        };
      }, olderId);
      return { subscriptionId, initial: await version.read() };
    },
    "fs.file.unsubscribe.request"({ subscriptionId }, { release }) {
      release(subscriptionId);
      return { subscriptionId };
    },
    "fs.file.write.request": async ({ cwd, path, content, ...expected }, { world }) => ({
      result: await writeText({ cwd, path }, content, expected, join(world.home, "drafts")),
    }),

    async "fs.entry.create.request"({ cwd, parentPath, name, kind }) {
      const { result: path, ...outcome } = await attempt(() => createEntry(cwd, parentPath, name, kind));
      return { cwd, parentPath, path, ...outcome };
    },
    async "fs.entry.rename.request"({ cwd, path, name }) {
      const { result: renamedPath, ...outcome } = await attempt(() => renameEntry(cwd, path, name));
      return { cwd, path, renamedPath, ...outcome };
    },
    async "fs.entry.duplicate.request"({ cwd, path }) {
      const { result: duplicatedPath, ...outcome } = await attempt(() => duplicateEntry(cwd, path));
      return { cwd, path, duplicatedPath, ...outcome };
    },
    async "fs.entry.delete.request"({ cwd, path }) {
      const { success, error } = await attempt(() => deleteEntry(cwd, path));
      return { cwd, path, success, error };
    },

    async file_download_token_request({ cwd, path }, { world }) {
      const { result, error } = await attempt(() => world.downloads.offer({ cwd, path }));
      const { token = null, fileName = null, size = null } = result ?? {};
      return { cwd, path, token, fileName, size, mimeType: fileName && findMimeType(fileName, false), error };
    },
    async "file.upload.request"({ fileName, mimeType, size }, { world, upload }) {
      const facts = { fileName, mimeType, size };
      const { result: file, error } = await attempt(() => keepUpload(world.home, facts, upload!));
      return { file, error };
    },
  },
};
