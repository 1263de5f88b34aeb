import type { DaemonClient } from "@/client/daemon-client";
import type { SelectedFile } from "@/device/picked-files";
import { i18n } from "@/i18n/i18n";
import type { UserComposerAttachment } from "@/session/composer-attachment";

const MAX_BYTES = 50 * 1024 * 1024;
const MAX_SIZE = "50MB";

export type FileAttachment = Extract<UserComposerAttachment, { kind: "file" }>;

/**
 * Brings the files to the host, one after another, and gives what a message then carries. Sends none when one is too
 * large; a failure later on leaves those before it on the host, unused.
 */
export async function uploadFileAttachments({
  client,
  files,
}: {
  client: Pick<DaemonClient, "uploadFile">;
  files: readonly SelectedFile[];
}): Promise<FileAttachment[]> {
  for (const file of files) refuseLargeFile(file, file.size);
  const readers: (() => Promise<Uint8Array>)[] = [];
  for (const file of files) {
    // Only what does not tell its size is read before it is its turn: a film would fill the memory.
    const bytes = file.size === undefined ? await readFile(file) : undefined;
    refuseLargeFile(file, bytes?.byteLength);
    readers.push(async () => bytes ?? readFile(file));
  }
  const attachments: FileAttachment[] = [];
  for (const [index, { fileName, mimeType }] of files.entries()) {
    const answer = await client.uploadFile({ fileName, mimeType, bytes: await readers[index]!() });
    if (answer.error || !answer.file) throw new Error(answer.error || "Upload failed.");
    attachments.push({ kind: "file", attachment: answer.file });
  }
  return attachments;
}

/** A folder can be dropped too, and what browsers say of it helps nobody. */
async function readFile({ fileName, readBytes }: SelectedFile): Promise<Uint8Array> {
  try {
    return await readBytes();
  } catch (error) {
    throw new Error(i18n.t("composer.errors.fileUnreadable", { fileName }), { cause: error });
  }
}

function refuseLargeFile({ fileName }: SelectedFile, size = 0): void {
  if (size > MAX_BYTES) throw new Error(i18n.t("composer.errors.fileTooLarge", { fileName, size: MAX_SIZE }));
}
