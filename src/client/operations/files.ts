import type { FileVersion } from "../../protocol/file-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { FileDownloads } from "../files/file-downloads.ts";
import { uploadFile, type FileUpload } from "../files/upload-file.ts";
import type { FieldsOf } from "../message-types.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import { createAsk } from "./ask.ts";
import { unlessFailed } from "./payload-error.ts";
import { readyOrReleased } from "./ready-or-released.ts";

type WatchedFile = Pick<ObserveOptions, "signal"> & { cwd: string; path: string };
type ExplorerMode = FieldsOf<"file_explorer_request">["mode"];

/** The files of a host. What a change of one came to is in the answer, and so is what went wrong. */
export function fileOperations(core: ClientCore, downloads: FileDownloads) {
  const { requests, subscriptions } = core;
  const ask = createAsk(requests);

  const requestFileExplorer = async (
    cwd: string,
    path: string | undefined,
    mode: ExplorerMode,
    requestId?: string,
    acceptBinary = false,
    maxBytes = 0,
  ) =>
    ask(
      {
        type: "file_explorer_request",
        cwd,
        path,
        mode,
        acceptBinary: acceptBinary || undefined,
        maxBytes: maxBytes || undefined,
      },
      requestId,
    );

  const observeFile = ({ cwd, path, signal }: WatchedFile) =>
    subscriptions.observe("fs.file.subscribe.response", { type: "fs.file.subscribe.request", cwd, path }, { signal });

  return {
    requestFileExplorer,
    async listDirectory(cwd: string, path?: string, requestId?: string) {
      const { directory } = unlessFailed(await requestFileExplorer(cwd, path, "list", requestId));
      if (!directory) throw new Error("Directory listing unavailable.");
      return directory;
    },
    getDirectorySuggestions: (search: FieldsOf<"directory_suggestions_request">, requestId?: string) =>
      ask({ type: "directory_suggestions_request", ...search }, requestId),

    /** Fails with the daemon's reason, for a file of more than `maxBytes`, and for one that does not come whole. */
    readFile: (cwd: string, path: string, requestId?: string, maxBytes?: number) =>
      downloads.readFile(cwd, path, requestId, maxBytes),
    requestDownloadToken: (cwd: string, path: string, requestId?: string) =>
      ask({ type: "file_download_token_request", cwd, path }, requestId),
    /** The daemon chooses where the file goes. Fails when the connection does not last until its end. */
    uploadFile: async (upload: FileUpload) => uploadFile(core, upload),

    observeFile,
    /** Gives the file's present state, and every later one to `onVersion`: also the one after a reconnection. */
    async subscribeFile(file: WatchedFile, onVersion: (version: FileVersion) => void) {
      const subscription = observeFile(file);
      let isFirst = true;
      subscription.subscribe({
        snapshot({ initial }) {
          if (!isFirst) onVersion(initial);
          isFirst = false;
        },
        update(message) {
          if (message.type === "fs.file.update") onVersion(message.payload.version);
        },
      });
      const { initial } = await readyOrReleased(subscription);
      return { initial, subscription, unsubscribe: () => subscription.release() };
    },

    /** Writes nothing when the file is no longer the expected one: the result is a conflict then. */
    async writeFile(change: FieldsOf<"fs.file.write.request">) {
      return (await ask({ type: "fs.file.write.request", ...change })).result;
    },
    createFileEntry: (entry: FieldsOf<"fs.entry.create.request">) => ask({ type: "fs.entry.create.request", ...entry }),
    renameFileEntry: (entry: FieldsOf<"fs.entry.rename.request">) => ask({ type: "fs.entry.rename.request", ...entry }),
    duplicateFileEntry: (entry: FieldsOf<"fs.entry.duplicate.request">) =>
      ask({ type: "fs.entry.duplicate.request", ...entry }),
    deleteFileEntry: (entry: FieldsOf<"fs.entry.delete.request">) => ask({ type: "fs.entry.delete.request", ...entry }),
  };
}
