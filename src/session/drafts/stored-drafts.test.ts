/*
 * Puts drafts of older shapes through parseStoredDrafts and checks what is kept, changed or
 * dropped. Both tests go through `read`, which wraps the drafts as the device stores them and
 * stands in for the storing of old images. The first test also writes its result and reads it
 * again, which must change nothing.
 */
import { expect, test, vi } from "vitest";
import { parseStoredDrafts, serializeDrafts, type StoreLegacyImage } from "./stored-drafts";

const image = {
  id: "i",
  mimeType: "image/png",
  storageType: "native-file",
  storageKey: "i.png",
  createdAt: 1,
} as const;
const file = (path: string) => ({ kind: "workspace_file", path, selection: { kind: "whole_file" } });
const pull = { number: 1, title: "t", url: "u", state: "open", body: null, labels: [] };
const pullRequest = { kind: "github_pr", item: { ...pull, kind: "change_request" }, owner: "new-workspace-picker" };
const stamp = { lifecycle: "active", updatedAt: 10, version: 3 };
/**
 * Version 4 is one below what serializeDrafts writes, so isCurrent comes out false.
 */
const read = (drafts: unknown, version = 4) =>
  parseStoredDrafts(JSON.stringify({ state: { drafts }, version }), async ({ uri }) => {
    // One failing image costs only itself: a warning is logged, and the other images stay.
    if (uri === "file:///gone") throw new Error("It is gone.");
    // The address as id shows which images came this way; one with full metadata keeps "i".
    return { ...image, id: uri };
  });

test.each([
  ["a bare input", { input: { text: "hi" } }, { text: "hi" }, { updatedAt: 1000, version: 1 }],
  [
    "a record without an input of its own",
    { text: "hi", ...stamp, lifecycle: "sent" },
    { text: "hi" },
    { lifecycle: "sent" },
  ],
  [
    "reviews and strange attachments between others",
    { input: { attachments: [file("a"), { kind: "review" }, { kind: "image" }, file("b")] } },
    { text: "", attachments: [file("a"), file("b")] },
  ],
  [
    "a pull request by its old name",
    { input: { attachments: [{ ...pullRequest, item: { ...pull, kind: "pr" } }] } },
    { attachments: [pullRequest] },
  ],
  [
    "images that lay in the draft",
    { input: { images: [{ ...image, previewUri: "blob:" }, { uri: "data:x" }, { uri: "file:///gone" }] } },
    {
      attachments: [
        { kind: "image", metadata: image },
        { kind: "image", metadata: { ...image, id: "data:x" } },
      ],
    },
  ],
])("%s becomes a draft of today", async (_, stored, input, stamps?: object) => {
  // A draft without updatedAt gets Date.now(), hence the 1000 in the first row.
  vi.useFakeTimers({ now: 1000 });
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  // A number is no draft, so `damaged` must vanish without taking `k` along.
  const { drafts, isCurrent } = await read({ damaged: 1, k: stored });
  expect([...drafts.keys(), isCurrent]).toEqual(["k", false]);
  expect(drafts.get("k")).toMatchObject({ input, ...stamps });
  expect(warn).toHaveBeenCalledTimes(JSON.stringify(stored).includes("gone") ? 1 : 0);
  expect(await parseStoredDrafts(serializeDrafts(drafts), vi.fn<StoreLegacyImage>())).toEqual({
    drafts,
    isCurrent: true,
  });
  vi.useRealTimers();
});

test("the latest of the old drafts for new workspaces is kept, unless there is one of today", async () => {
  const draft = (text: string, updatedAt: number, lifecycle = "active") => ({
    input: { text, attachments: [pullRequest, file("a")] },
    ...stamp,
    updatedAt,
    lifecycle,
  });
  // "c" is the newest at 30 but was sent, so "a" at 20 wins over "b" at 10.
  const old = {
    "new-workspace:a": draft("later", 20),
    "new-workspace:b": draft("earlier", 10),
    "new-workspace:c": draft("sent", 30, "sent"),
    "new-workspace:draft:d": draft("own", 1),
  };
  const { drafts } = await read(old);
  expect([...drafts.keys()]).toEqual(["new-workspace:draft:d", "new-workspace"]);
  expect(drafts.get("new-workspace")?.input).toEqual({ text: "later", attachments: [file("a")] });
  // Being there decides, not the time: today's draft stays with its 1 against 20.
  const { drafts: kept } = await read({ ...old, "new-workspace": draft("today's", 1) });
  expect(kept.get("new-workspace")?.input.text).toBe("today's");
});
