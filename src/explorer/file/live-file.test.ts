/*
 * Checks two models that work in sequence: one follows a file on a host and reads its contents,
 * the other turns what was read into a preview. Reads, announcements and preparations are fakes
 * that the tests finish by hand, so each test picks the order in which things arrive. The
 * assertions look at the snapshots and at how many reads or preparations were started.
 */
import { expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import type { FileReadResult } from "@/client/files/explorer-file";
import type { FileVersion } from "@/protocol/file-messages";
import { FilePreviewLifecycleModel, type FilePanePreview } from "./file-preview-lifecycle-model";
import { LiveFileModel, type LiveFileSession } from "./live-file-model";

const target = { cwd: "/w", path: "a" };
/**
 * Two versions differ in `revision` alone, so that is all a model can tell them apart by.
 */
const versionOf = (revision: number): FileVersion => ({
  ...target,
  status: "ready",
  size: 1,
  modifiedAt: "",
  revision: `${revision}`,
});
const fileOf = (revision: number): FileReadResult => ({
  path: "a",
  kind: "text",
  mime: "text/plain",
  size: 1,
  modifiedAt: "",
  revision: `${revision}`,
  bytes: new Uint8Array(1),
});

/**
 * Waits for a whole turn of the event loop, so promise chains of whatever length have run before
 * the next assertion.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));
const preview = (path: string) => ({ file: { path }, imageAttachment: null }) as FilePanePreview;

/**
 * Opens a model on a fake session. With `isRefused` the subscription rejects, as from a host that
 * can't announce changes.
 */
function follow({ isRefused = false } = {}) {
  const model = new LiveFileModel();
  const reads: Deferred<FileReadResult>[] = [];
  let announce: ((version: FileVersion) => void) | undefined;
  const unsubscribe = vi.fn<() => void>();
  const session: LiveFileSession = {
    async subscribe(_target, onVersion) {
      if (isRefused) throw new Error("Not here");
      announce = onVersion;
      return { initial: versionOf(1), unsubscribe };
    },
    read() {
      const read = createDeferred<FileReadResult>();
      reads.push(read);
      return read.promise;
    },
  };
  model.open({ session, target, liveUpdates: true });
  // Gives the revision shown, the bare status of a file that isn't ready, or undefined when
  // nothing is observed.
  const getRevision = () => {
    const { observation } = model.getSnapshot();
    return observation?.status === "ready" ? observation.version.revision : observation?.status;
  };
  return {
    model,
    reads,
    // Does nothing until the subscription has gone through, so a test has to settle first.
    announce: (version: FileVersion) => announce?.(version),
    getRevision,
    unsubscribe,
  };
}

test("however often a file changes, one read is under way and one more follows", async () => {
  const { model, reads, announce, getRevision } = follow();
  expect(reads).toHaveLength(0);
  await settle();
  expect(reads).toHaveLength(1);
  for (let revision = 2; revision <= 50; revision += 1) announce(versionOf(revision));
  // Nothing has been shown yet, and this may be the only read that ever ends in time.
  reads[0]!.resolve(fileOf(1));
  await settle();
  expect([getRevision(), reads.length]).toEqual(["1", 2]);
  // Version 51 is known before read 1 ends with 50. Revision 1 is already on screen, so 50 is
  // passed over and a third read starts.
  announce(versionOf(51));
  reads[1]!.resolve(fileOf(50));
  await settle();
  expect([getRevision(), reads.length]).toEqual(["1", 3]);
  reads[2]!.resolve(fileOf(51));
  await settle();
  expect([getRevision(), reads.length]).toEqual(["51", 3]);

  // This too starts a read, at once: `reads[3]` is there without settling.
  announce({ ...target, status: "missing" });
  reads[3]!.reject(new Error("There is no such file"));
  await settle();
  expect(model.getSnapshot()).toEqual({
    observation: { ...target, status: "missing" },
    read: { status: "error", error: "There is no such file" },
  });
});

test("a host without updates is asked when the person wants it, and what comes after the end counts no longer", async () => {
  const { model, reads, getRevision } = follow({ isRefused: true });
  await settle();
  reads[0]!.resolve(fileOf(1));
  await settle();
  model.refresh();
  expect(model.getSnapshot().read).toEqual({ status: "pending", requested: true });
  model.close();
  reads[1]!.resolve(fileOf(2));
  await settle();
  expect(getRevision()).toBeUndefined();

  // Closed while the subscription is still under way: once it arrives it has to be ended, and
  // nothing may be read.
  const late = follow();
  late.model.close();
  await settle();
  expect([late.unsubscribe.mock.calls.length, late.reads.length]).toEqual([1, 0]);
});

test("a preview stays until the next one is there, each version is prepared once, and a late one is dropped", async () => {
  const preparing: Deferred<FilePanePreview>[] = [];
  const model = new FilePreviewLifecycleModel(() => {
    preparing.push(createDeferred());
    return preparing.at(-1)!.promise;
  });
  const idle = { status: "idle" } as const;
  const show = (revision: number) => {
    const version = versionOf(revision) as Extract<FileVersion, { status: "ready" }>;
    model.setSource({ observation: { status: "ready", file: fileOf(revision), version }, read: idle });
  };
  show(1);
  // The same revision in new objects: one preparation must do for both.
  show(1);
  preparing[0]!.resolve(preview("one"));
  await preparing[0]!.promise;
  const first = { status: "ready", preview: preview("one") };
  expect([model.getSnapshot(), preparing.length]).toEqual([first, 1]);
  model.setSource({ observation: null, read: idle });
  expect(model.getSnapshot()).toEqual(first);

  show(2);
  show(3);
  // The newer one finishes first. If the last to finish won, "two" would replace "three".
  preparing[2]!.resolve(preview("three"));
  preparing[1]!.resolve(preview("two"));
  // Callbacks of a promise run only after the current code, so "one" still stands here.
  expect(model.getSnapshot()).toEqual({ ...first, status: "preparing" });
  await Promise.all(preparing.map(({ promise }) => promise));
  expect(model.getSnapshot()).toEqual({ status: "ready", preview: preview("three") });
  // The file is gone, yet its last preview stays beside the error.
  model.setSource({ observation: { ...target, status: "missing" }, read: idle });
  expect(model.getSnapshot()).toEqual({ status: "error", message: "File not found", preview: preview("three") });
});
