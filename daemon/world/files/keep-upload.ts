import { createWriteStream } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import { join, win32 } from "node:path";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { newId } from "../../../src/base/random.ts";
import type { UploadedFileAttachment } from "../../../src/protocol/agent-attachments.ts";

type FileFacts = Pick<UploadedFileAttachment, "fileName" | "mimeType" | "size">;

/** Keeps a file that came from a client, for agents to read. Whatever path it is named by, only its own name counts. */
export async function keepUpload(home: string, facts: FileFacts, content: Readable): Promise<UploadedFileAttachment> {
  const id = newId();
  const folder = join(home, "uploads", id);
  const name = win32.basename(facts.fileName); // It takes both kinds of slashes.
  const fileName = ["", ".", ".."].includes(name) ? "file" : name;
  const path = join(folder, fileName);
  await mkdir(folder, { recursive: true });
  try {
    const file = createWriteStream(path, { mode: 0o600 });
    await pipeline(content, file);
    if (file.bytesWritten !== facts.size) throw new Error("The file did not arrive whole. Try again.");
  } catch (error) {
    await rm(folder, { recursive: true });
    throw error;
  }
  return { ...facts, fileName, type: "uploaded_file", id, path };
}
