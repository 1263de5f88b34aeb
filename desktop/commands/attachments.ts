/*
 * Stores images under an id and an extension, and reads or deletes them by path. Every argument
 * passes a schema first; then names are built from checked parts, and given paths must lie
 * directly in the folder.
 */
import { copyFile, mkdir, readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { z } from "zod";
import type { Commands } from "./command.ts";

/**
 * Neither part can hold a slash and the id has no dot, so the joined name stays in the folder and
 * its first dot ends the id.
 */
const FileSchema = z.object({
  id: z.string().regex(/^[\w-]+$/),
  extension: z.string().regex(/^\.[a-z\d]{1,10}$/i),
});
const CopySchema = FileSchema.extend({ sourcePath: z.string() });
const WriteSchema = FileSchema.extend({ base64: z.string() });
const PathSchema = z.object({ path: z.string() });
const IdsSchema = z.object({ ids: z.array(z.string()) });

/** Keeps the images of messages in one folder, and touches nothing outside of it. */
export function createAttachmentCommands(home: string): Commands {
  const folder = resolve(home, "attachments");

  function pathInFolder(args: unknown): string {
    const path = resolve(PathSchema.parse(args).path);
    // With the folder /h/attachments, "/h/attachments/../s.png" resolves to /h/s.png, which
    // differs from /h/attachments/s.png and is refused. So are subfolders and the folder itself.
    if (path !== join(folder, basename(path))) throw new Error("This file is no image of a message.");
    return path;
  }

  async function store({ id, extension }: z.infer<typeof FileSchema>, write: (path: string) => Promise<void>) {
    await mkdir(folder, { recursive: true });
    const path = join(folder, id + extension);
    await write(path);
    return { path, byteSize: (await stat(path)).size };
  }

  return {
    copy_attachment_file(args) {
      const { sourcePath, ...file } = CopySchema.parse(args);
      return store(file, (path) => copyFile(sourcePath, path));
    },
    write_attachment_file(args) {
      const { base64, ...file } = WriteSchema.parse(args);
      return store(file, (path) => writeFile(path, base64, "base64"));
    },
    read_attachment_file: (args) => readFile(pathInFolder(args), "base64"),
    delete_attachment_file: (args) => rm(pathInFolder(args), { force: true }),
    async delete_other_attachment_files(args) {
      const kept = new Set(IdsSchema.parse(args).ids);
      // Otherwise readdir would fail before the first image is stored.
      await mkdir(folder, { recursive: true });
      const unused = (await readdir(folder)).filter((name) => !kept.has(name.split(".")[0]!));
      await Promise.all(unused.map((name) => rm(join(folder, name), { force: true })));
    },
  };
}
