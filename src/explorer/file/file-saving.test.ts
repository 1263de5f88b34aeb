import { Text } from "@codemirror/state";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import { changesBetween } from "../code/changes-between";
import { FileEditorModel, getFileConflictCallout, type FileEditorSession } from "./file-editor-model";
import { toFileEditorObservation } from "./file-observation-source";

/**
 * Shared by the tests here, which all write to the same path; `openFile` sets its content anew, so
 * they must not run at the same time.
 */
const local = prepareLocalDaemon();
const path = "a.txt";

/** An editor of a file with these bytes, over a real line. */
async function openFile(bytes: string | Uint8Array) {
  const cwd = local.home;
  await writeFile(join(cwd, path), bytes);
  const client = await local.connect();
  const target = { cwd, path };
  // The session is returned as well, so that a test can read the disk through it or spy on its
  // methods.
  const session: FileEditorSession = {
    write: async (change) => client.writeFile({ ...target, ...change }),
    read: async () => toFileEditorObservation(target, await client.readFile(cwd, path)),
    whenOnline: () => vi.waitUntil(() => client.isConnected),
  };
  const observation = await session.read();
  // `null!` hides the missing editor from the type checker: a test that expects a failed read must
  // use only the observation.
  if (observation.status !== "ready") return { observation, editor: null!, session, client };
  return { observation, editor: new FileEditorModel({ file: observation.file, session }), session, client };
}

const readDisk = () => readFile(join(local.home, path), "utf8");

function typeAt(editor: FileEditorModel, position: number, letters: string): void {
  // Taken anew from the snapshot on each call, so that letters typed in a row build on one
  // another.
  const { lines } = editor.getSnapshot().content;
  // Equal start and end make this a pure insertion. `Text.of` takes lines, hence the split.
  editor.edit(lines.replace(position, position, Text.of(letters.split("\n"))));
}

// Position 3 lies right after "one" in each case, also behind a byte order mark, which therefore
// must not count as a character of the editor's text. The mixed endings show that each line keeps
// its own.
test.each([
  ["one\ntwo", "oneX\ntwo"],
  ["one\r\ntwo\r\n", "oneX\r\ntwo\r\n"],
  ["one\rtwo\r", "oneX\rtwo\r"],
  ["\uFEFFone\r\ntwo", "\uFEFFoneX\r\ntwo"],
  ["one\r\ntwo\nthree\r\r\n", "oneX\r\ntwo\nthree\r\r\n"],
  ["one\ntwo\r\nthree\rfour", "oneX\ntwo\r\nthree\rfour"],
])("a letter typed into %j changes nothing else on the disk", async (before, after) => {
  const { editor } = await openFile(before);
  typeAt(editor, 3, "X");
  await editor.save();
  expect(await readDisk()).toBe(after);
  expect(editor.getSnapshot()).toMatchObject({ status: "clean", modified: false });
});

test("bytes that are no text are never edited", async () => {
  // In UTF-8 a final 0xe9 would begin a longer sequence, and nothing follows it, so these bytes
  // are not valid text.
  const latin1 = Uint8Array.of(0x63, 0x61, 0x66, 0xe9);
  expect((await openFile(latin1)).observation).toMatchObject({ status: "error", error: "File is no longer text." });
});

test("whose answers are lost or slow is still saved, and never in conflict with itself", async () => {
  const { editor, client } = await openFile("one\n");
  const { faults } = local.daemon.host;
  // Collects each status on the way, since a conflict that came and went would not show in the
  // final snapshot.
  const seen = new Set<string>();
  editor.subscribe(() => seen.add(editor.getSnapshot().status));
  // Cuts the connection once, after the write is done but before its answer. It removes itself
  // first, so that later writes get through.
  faults.beforeAnswer = ({ type }) => {
    if (type !== "fs.file.write.request") return;
    faults.beforeAnswer = undefined;
    local.daemon.sessions.drop();
  };
  typeAt(editor, 0, "a");
  await editor.save();
  // The editor sees an error although the disk already has the new text; this is the state the
  // next save has to cope with.
  expect([editor.getSnapshot().status, await readDisk()]).toEqual(["error", "aone\n"]);
  await vi.waitFor(() => expect(client.isConnected).toBe(true));

  // Typed while the next write is under way, which itself meets what the lost one has left.
  typeAt(editor, 0, "b");
  // Not awaited, so that "c" is typed while this save is still running.
  const saved = editor.save();
  typeAt(editor, 0, "c");
  // Both letters went in at position 0, "b" before "c", so "aone" has to end as "cbaone".
  await Promise.all([saved, editor.save()]);
  expect([editor.getSnapshot().status, await readDisk()]).toEqual(["clean", "cbaone\n"]);
  expect([...seen]).not.toContain("conflict");
});

test("another's change is followed, and where there is unsaved text the person decides", async () => {
  const { editor, session } = await openFile("one\n");
  // Nothing subscribes to the file here, so the helper hands the new observation to the editor
  // itself.
  const change = async (text: string) => {
    await writeFile(join(local.home, path), text);
    editor.receiveFileObservation(await session.read());
  };
  const getText = () => editor.getSnapshot().content.toString();
  await change("two\n");
  expect(getText()).toBe("two\n");

  typeAt(editor, 0, "my ");
  await change("three\n");
  await editor.save();
  // The save has left the other's "three" on the disk; only `overwrite` puts "my two" there.
  expect(getFileConflictCallout(editor.getSnapshot())).toEqual({ kind: "changed", canOverwrite: true });
  expect([getText(), await readDisk()]).toEqual(["my two\n", "three\n"]);
  await editor.overwrite();
  expect(await readDisk()).toBe("my two\n");

  typeAt(editor, 0, "not ");
  await change("four\n");
  editor.reload();
  // `reload` is the opposite choice: the unsaved "not " is gone and the disk's text takes its
  // place.
  expect([getText(), editor.getSnapshot().status]).toEqual(["four\n", "clean"]);

  // A file that is replaced can be away for a moment.
  const place = { cwd: local.home, path };
  editor.receiveFileObservation({ status: "missing", ...place });
  expect(getFileConflictCallout(editor.getSnapshot())).toEqual({ kind: "deleted" });
  await change("five\n");
  expect([getText(), editor.getSnapshot().status]).toEqual(["five\n", "clean"]);
});

test("a save that is held back goes on after a no, and a burst of keys is one write", async () => {
  const { editor, session } = await openFile("");
  // Works because the editor holds this same session object.
  const write = vi.spyOn(session, "write");
  // Only after the file is open, since opening it needs real input and output.
  vi.useFakeTimers();
  for (let n = 0; n < 50; n += 1) typeAt(editor, n, "x");
  vi.advanceTimersByTime(799);
  // Held back at 799 ms, before the first write; the 5000 ms that follow must not bring one
  // either.
  const resume = editor.suspendAutosave();
  vi.advanceTimersByTime(5000);
  expect(write).not.toHaveBeenCalled();
  resume();
  // A second call must do no harm: the count below still has to be 1.
  resume();
  vi.advanceTimersByTime(800);
  // The write goes over a real connection, so real time has to be back before it is awaited.
  vi.useRealTimers();
  await editor.save();
  expect(write).toHaveBeenCalledTimes(1);
  expect(await readDisk()).toBe("x".repeat(50));
});

// The number counts characters removed plus characters inserted, a line break being one. In the
// second case "b" and its break go (2), "2" is added (1), and a break with "f" comes at the end
// (2), which makes 5.
test.each([
  ["a\nb\nc", "a\nB\nc", 2],
  ["a\nb\nc\nd\ne", "a\nc\nd2\ne\nf", 5],
  ["a", "", 1],
  ["", "a\nb\n", 4],
  ["a\nb", "a", 2],
  ["a\nb\r\n", "a\r\nb\r\n", 1],
])("what leads from %j to %j touches only what differs", (before, after, size) => {
  // Split at "\n" alone, so a "\r" stays in its line and counts as a character; the last case
  // inserts just one.
  const [from, to] = [before, after].map((text) => Text.of(text.split("\n"))) as [Text, Text];
  let text = from;
  let touched = 0;
  // From the last change to the first, because positions refer to the text before any change, and
  // an earlier replacement would shift the later ones.
  for (const change of changesBetween(from, to).toReversed()) {
    text = text.replace(change.from, change.to, change.insert);
    touched += change.to - change.from + change.insert.length;
  }
  expect(text.toString()).toBe(after);
  expect(touched).toBe(size);
});
