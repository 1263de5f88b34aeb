/*
 * Runs downloads and shares against a fake file system and a fake share sheet, which keep their
 * state in `phone`. Each test sets `phone.transfer` to decide how a transfer ends, then looks at
 * the files and shares that are left. Files are cleared before each test, but shares and the
 * transfer are not.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { downloadFile } from "./download-file";

interface Target {
  uri: string;
}
/**
 * Vitest moves the mocks above the imports, so what their factories use has to be hoisted as well.
 */
const phone = vi.hoisted(() => ({
  files: new Set<string>(),
  shared: [] as unknown[],
  isSharing: false,
  /** What becomes of the next transfers. */
  transfer: async (_target: Target): Promise<Target | null> => null,
}));

vi.mock("expo-file-system", () => {
  class File {
    uri: string;
    constructor(folder: Target, name: string) {
      // Encoded as in a real address: "50%2F.txt" becomes "50%252F.txt", and `name` decodes it
      // back.
      this.uri = folder.uri + encodeURIComponent(name);
    }
    get name() {
      return decodeURIComponent(this.uri.slice(this.uri.lastIndexOf("/") + 1));
    }
    get exists() {
      return phone.files.has(this.uri);
    }
    delete = () => phone.files.delete(this.uri);
    static createDownloadTask = (_url: string, target: File) => ({ downloadAsync: () => phone.transfer(target) });
  }
  return { File, Paths: { cache: { uri: "file:///cache/" } } };
});
vi.mock("expo-sharing", () => ({
  isAvailableAsync: async () => true,
  shareAsync: async (...share: unknown[]) => {
    if (phone.isSharing) throw new Error("Another share request is being processed now.");
    phone.isSharing = true;
    // Keeps the sheet open for a moment, so that a second share that didn't wait its turn would
    // run into the error above.
    await Promise.resolve();
    phone.isSharing = false;
    phone.shared.push(share);
  },
}));

const download = (fileName: string) =>
  downloadFile({ url: "http://attic/", headers: {}, fileName, onProgress: () => {} });

beforeEach(() => phone.files.clear());

test("two downloads of one name at once become two files", async () => {
  const ends: (() => void)[] = [];
  phone.transfer = (target) =>
    new Promise((resolve) => {
      ends.push(() => {
        phone.files.add(target.uri);
        resolve(target);
      });
    });
  // Both calls reach their transfer before they return, so `ends` holds two functions here. No
  // file exists yet, so only the names in use can keep the second download off the first one's
  // name.
  const both = [download("50%2F.txt"), download("50%2F.txt")];
  for (const end of ends) end();
  const [first, second] = await Promise.all(both);
  expect([...phone.files]).toEqual(["file:///cache/50%252F.txt", "file:///cache/50%252F%20(1).txt"]);
  await Promise.all([first, second].map(async (file) => file?.share?.({ mimeType: "text/plain", title: "Share" })));
  expect(phone.shared).toEqual([...phone.files].map((uri) => [uri, { dialogTitle: "Share" }]));
});

test("nothing is left of a download that failed", async () => {
  phone.transfer = async (target) => {
    // The file is there before the failure, so the empty set below shows that it was deleted.
    phone.files.add(target.uri);
    throw new Error("HTTP 404");
  };
  await expect(download("a.txt")).rejects.toThrow("HTTP 404");
  expect(phone.files.size).toBe(0);
});
