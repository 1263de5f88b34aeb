/*
 * Runs the attachment store against files held in memory, where the order of writes and deletions
 * can be steered and the result looked at. Each test gets a fresh store from `setUp`, together
 * with the fake behind it. Delays and failures come from spies on that fake, which the store meets
 * because it opens the same object every time.
 */
import { expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import type { AttachmentFiles } from "@/device/attachment-files";
import { createMemoryAttachmentFiles } from "../../../tests/fakes/attachment-files.ts";
import { createAttachmentStore } from "./attachment-store";

function setUp(storageType?: AttachmentFiles["storageType"]) {
  const files = createMemoryAttachmentFiles(storageType);
  // Taken before `writeAfter` puts a spy in its place, so that a delayed write ends in the fake's
  // own method.
  const { write } = files;
  const store = createAttachmentStore(() => files);
  return {
    ...store,
    files,
    save: (id: string) => store.persistAttachmentFromBytes({ id, bytes: new Uint8Array([1]), mimeType: "image/png" }),
    /** The next image takes until then. */
    writeAfter: (moment: Promise<void>) =>
      vi.spyOn(files, "write").mockImplementationOnce((file) => moment.then(() => write(file))),
    collect: (...ids: string[]) => store.garbageCollectAttachments({ referencedIds: new Set(ids) }),
    ids: () => [...files.held.keys()].map((key) => key.replace(".png", "")),
  };
}

test("a collection takes only what nobody needs, however it meets with saving", async () => {
  const { save, writeAfter, collect, ids, retainAttachmentForGarbageCollection: retain } = setUp();
  await Promise.all(["unused", "referenced", "retained"].map(save));
  const releaseOnce = retain("retained");
  const release = retain("retained");
  releaseOnce();
  // Releasing the same hold again must change nothing: "retained" was retained twice, and the
  // second hold has to last until `release` is called.
  releaseOnce();

  const { promise, resolve } = createDeferred();
  writeAfter(promise);
  const early = save("early");
  // Asked for while "early" is still being written and before "late" is saved. Neither call names
  // "early", yet it has to survive both.
  const collections = [collect("referenced"), collect("referenced")];
  const late = save("late");
  // Lets everything run that does not wait for `resolve`. A collection that went ahead would have
  // deleted "unused" by now, and a save that overtook it would have added "late".
  await new Promise(setImmediate);
  expect(ids()).toEqual(["unused", "referenced", "retained"]);
  resolve();
  await early;
  expect(ids()).toContain("unused");
  await Promise.all(collections);
  expect(ids()).toEqual(["referenced", "retained", "early"]);
  await late;
  release();
  // "early" was spared only while its saving overlapped a collection. Now that it is stored,
  // unreferenced and not retained, it goes like the others.
  await collect("late");
  expect(ids()).toEqual(["late"]);
});

test("an image that cannot be stored, or a collection that fails, does not hold up the next image", async () => {
  vi.useFakeTimers();
  const { files, save, writeAfter, collect, ids } = setUp();
  // This promise never settles, so only the store's own time limit can end the save.
  writeAfter(createDeferred().promise);
  const hanging = save("hanging");
  vi.spyOn(files, "deleteAllBut").mockRejectedValueOnce(new Error("The disk is gone."));
  // The outcomes are listened to before the clock moves, so that no rejection is left unhandled
  // meanwhile.
  const outcomes = Promise.allSettled([hanging, collect(), save("next")]);
  await vi.advanceTimersByTimeAsync(60_000);
  const reasons = (await outcomes).map((outcome) => outcome.status === "rejected" && String(outcome.reason));
  expect(reasons).toEqual(["Error: The image could not be stored in time.", "Error: The disk is gone.", false]);
  expect(ids()).toEqual(["next"]);
  vi.useRealTimers();
});

// The extension comes from a file name if it has one, and keeps its case. "x./../../y" ends in no
// extension, so "IMAGE/JPG" becomes "image/jpeg" and gives ".jpg".
test.each([
  ["the file's name", "native-file", { fileName: "a.b.HEIC", mimeType: "image/png" }, ".HEIC", "image/png", "a.b.HEIC"],
  ["the type", "native-file", { fileName: "x./../../y", mimeType: "IMAGE/JPG" }, ".jpg", "image/jpeg", "x./../../y"],
  ["nothing known", "native-file", { mimeType: "image/x-odd" }, ".img", "image/x-odd", null],
  ["a person's own file", "desktop-file", {}, ".webp", "image/webp", "my photo.webp"],
  ["a phone's copy of a file", "native-file", {}, ".jpg", "image/jpeg", null],
] as const)("an image is named after %s", async (_, storageType, given, extension, mimeType, fileName) => {
  const { persistAttachmentFromFileUri } = setUp(storageType);
  const uri = "file:///pictures/my%20photo.webp";
  const stored = await persistAttachmentFromFileUri({ uri, ...given });
  expect(stored).toMatchObject({ storageKey: stored.id + extension, mimeType, fileName });
});

test("a message goes without the images that cannot be read", async () => {
  const report = vi.spyOn(console, "error").mockReturnValue();
  const { files, save, encodeImages } = setUp();
  const [gone, there] = await Promise.all([save("gone"), save("there")]);
  files.held.delete("gone.png");
  // "AQ==" is the single byte 1 in Base64. The lost image leaves no gap in the list.
  expect(await encodeImages([gone, there])).toEqual([{ data: "AQ==", mimeType: "image/png" }]);
  // When no image is left the result is undefined, not an empty list.
  expect(await encodeImages([{ ...there, storageType: "desktop-file" }])).toBeUndefined();
  const reasons = report.mock.calls.map(([, { error }]) => String(error));
  expect(reasons).toEqual([
    "Error: The image is gone.",
    "Error: Unsupported native attachment storage type 'desktop-file'.",
  ]);
});

test("an id that leads to another folder is refused", async () => {
  await expect(setUp().save("../../up")).rejects.toThrow("cannot be the name");
});
