/*
 * Checks the phone's attachment files against a fake file system that keeps contents in a map by
 * address. One test writes an image, moves the cache folder and reads it by its old key; the other
 * runs a collection over a mixed folder. Both share `disk`, so the second starts from the cache
 * address that the first has left.
 */
import { expect, test, vi } from "vitest";
import { getAttachmentFiles } from "./get-attachment-files";

/** A disk with contents by address. The system moves the app's folders as a whole. */
const disk = vi.hoisted(() => ({ cache: "file:///app-1/cache", files: new Map<string, unknown>() }));
vi.mock("expo-file-system", () => {
  class Entry {
    uri: string;
    constructor(...parts: (string | Entry)[]) {
      // Parts are joined by a slash, while a single address stays as it is, which `list` relies
      // on.
      this.uri = parts.map((part) => (typeof part === "string" ? part : part.uri)).join("/");
    }
    get name() {
      return this.uri.slice(this.uri.lastIndexOf("/") + 1);
    }
    /**
     * Even a folder that was never created is there, so a collection doesn't stop early.
     */
    exists = true;
  }
  class File extends Entry {
    size = 1;
    write = async (content: unknown) => void disk.files.set(this.uri, content);
    copy = async (target: File) => void disk.files.set(target.uri, disk.files.get(this.uri));
    base64 = async () => disk.files.get(this.uri);
    delete = () => disk.files.delete(this.uri);
  }
  class Directory extends Entry {
    create = () => {};
    list = () => [...disk.files.keys()].filter((uri) => uri.startsWith(`${this.uri}/`)).map((uri) => new File(uri));
  }
  return {
    File,
    Directory,
    Paths: {
      // A getter, so that a later change of `disk.cache` is seen by the next lookup of the folder.
      get cache() {
        return new Directory(disk.cache);
      },
    },
  };
});

test("images are found again after the system has moved the app's folders", async () => {
  const files = getAttachmentFiles();
  disk.files.set("file:///photos/1.jpg", "photo");
  const source = { kind: "file_uri", uri: "/photos/1.jpg" } as const;
  const { storageKey } = await files.write({ id: "a", extension: ".jpg", mimeType: "image/jpeg", source });
  expect(storageKey).toBe("/app-1/cache/ruvak-native-attachments/a.jpg");

  // Contents move to "app-2" while `storageKey` still says "app-1", so reading works only if just
  // the key's last part, "a.jpg", is used.
  disk.files = new Map([...disk.files].map(([uri, content]) => [uri.replace("app-1", "app-2"), content]));
  disk.cache = "file:///app-2/cache";
  expect(await files.readBase64(storageKey)).toBe("photo");
  expect(await files.createPreviewUrl(storageKey, "image/jpeg")).toBe(
    "file:///app-2/cache/ruvak-native-attachments/a.jpg",
  );
});

test("a collection leaves what is referred to, and what is no image", async () => {
  const folder = `${disk.cache}/ruvak-native-attachments/`;
  // The id is what stands before the first dot: "doc.jpg" and "doc" both have the id "doc" and go,
  // while ".keep" has an empty one and stays.
  disk.files = new Map(["pic.png", "doc.jpg", "doc", ".keep"].map((name) => [folder + name, ""]));
  await getAttachmentFiles().deleteAllBut(new Set(["pic"]));
  expect([...disk.files.keys()]).toEqual([`${folder}pic.png`, `${folder}.keep`]);
});
