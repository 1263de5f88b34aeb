/*
 * Puts a code view over a model and carries text both ways: edits go to the model, and each change
 * the model reports is handed back to the view. Vim keys are laid over the view once it is ready,
 * and taken off when they are switched off.
 */
import { useEffect, useState } from "react";
import { LRUCache } from "@/base/lru-cache";
import type { CodeView } from "../code/code-view";
import { CodeViewFrame, type CodePlace } from "../code/code-view-frame";
import type { FileEditorModel } from "./file-editor-model";
import type { FileEditorViewProps } from "./file-editor-view-props";
import { nameEditedFile } from "./file-editors";

/** Where the latest texts were left, with the steps that can be taken back, for when their panels are drawn anew. */
const places = new LRUCache<string, CodePlace>(50);

/** Edits the text of a model. */
export function FileEditorView(props: FileEditorViewProps) {
  const { model, vimEnabled, onCursorChange, onVimModeChange } = props;
  const [code, setCode] = useState<CodeView | null>(null);
  // Read on the first render only. Later text reaches the view through `follow`, not through these
  // props.
  const [first] = useState(() => ({ text: model.getSnapshot().content, place: places.get(nameEditedFile(model)) }));
  const [editing] = useState(() => ({
    // This object is made once and keeps the first render's model and `onCursorChange`, so another
    // model needs a new component.
    onEdit: (lines: Parameters<FileEditorModel["edit"]>[0]) => model.edit(lines),
    onCursorChange,
    onSave: () => void model.save(),
  }));

  useEffect(() => {
    if (!code || !vimEnabled) return;
    // The import can end after Vim was switched off; without this flag, the late keys would be set
    // after the cleanup.
    let isWanted = true;
    void import("../code/vim-keys").then(({ vimKeys }) => {
      if (isWanted) code.setKeys(vimKeys({ onModeChange: onVimModeChange, onSave: editing.onSave }));
    });
    return () => {
      isWanted = false;
      code.setKeys([]);
      onVimModeChange(null);
    };
  }, [code, vimEnabled, editing, onVimModeChange]);

  return (
    <CodeViewFrame
      text={first.text}
      filename={props.filename}
      location={props.location}
      navigationRevision={props.navigationRevision}
      theme={props.theme}
      hasColors
      editing={editing}
      place={first.place}
      onLeave={(place) => places.set(nameEditedFile(model), place)}
      onReady={(view) => {
        setCode(view);
        return model.subscribe(() => view.follow(model.getSnapshot().content));
      }}
    />
  );
}
