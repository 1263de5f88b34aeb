/*
 * Plays typing, outside writes and undo on a bare EditorState, to pin down what followText leaves
 * in the undo history. The helpers share one state and replace it with each transaction, so the
 * order of calls matters.
 */
import { history, undo } from "@codemirror/commands";
import { EditorState, Text } from "@codemirror/state";
import { expect, test } from "vitest";
import { followText, typedParts } from "./follow-text";

const toText = (lines: string) => Text.of(lines.split("\n"));

function openEditor(lines: string) {
  let state = EditorState.create({ doc: lines, extensions: [history(), typedParts] });
  const read = () => state.doc.toString();
  return {
    type(at: number, words: string) {
      for (let index = 0; index < words.length; index += 1)
        state = state.update({ changes: { from: at + index, insert: words[index]! }, userEvent: "input.type" }).state;
    },
    follow(text: string) {
      for (const step of followText(state, toText(text))) state = state.update(step).state;
      return read();
    },
    undo() {
      undo({ state, dispatch: (transaction) => (state = transaction.state) });
      return read();
    },
  };
}

test("an undo brings back what another program has written over, and leaves the rest of its work", () => {
  const editor = openEditor("one\ntwo");
  editor.type(3, " of mine");
  expect(editor.follow("one\nTWO")).toBe("one\nTWO");
  // Taking away " of mine" was a step of its own, so the first undo restores just that and the
  // second takes back the typing.
  expect(editor.undo()).toBe("one of mine\nTWO");
  expect(editor.undo()).toBe("one\nTWO");
});

test("what others change elsewhere is no step to take back", () => {
  const editor = openEditor("one\ntwo");
  editor.type(3, " of mine");
  // Inserted at 11, right where the typed stretch 3-11 ends, so it does not count as typed.
  editor.follow("one of mine and theirs\ntwo");
  editor.follow("one of mine\ntwo!");
  expect(editor.undo()).toBe("one\ntwo!");
});
