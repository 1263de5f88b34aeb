import { getCM, Vim, vim } from "@replit/codemirror-vim";
import type { Extension } from "@codemirror/state";
import { EditorView, ViewPlugin } from "@codemirror/view";

interface VimModeChange {
  mode: string;
  subMode?: string;
}

const saves = new WeakMap<EditorView, () => void>();

// Vim's commands are the same for all editors of a page.
Vim.defineEx("write", "w", ({ cm6 }: { cm6: EditorView }) => saves.get(cm6)?.());

/** Vim's keys, and its name for the mode: "NORMAL", "INSERT", "VISUAL LINE". */
export function vimKeys({
  onModeChange,
  onSave,
}: {
  onModeChange: (mode: string) => void;
  onSave: () => void;
}): Extension {
  const report = ({ mode, subMode }: VimModeChange) =>
    onModeChange([mode, subMode?.replace("wise", "")].filter(Boolean).join(" ").toUpperCase());
  const reporter = ViewPlugin.define((view) => {
    saves.set(view, onSave);
    const cm = getCM(view);
    cm?.on("vim-mode-change", report);
    // Vim has told of its first mode before anyone could listen.
    report({ mode: "normal" });
    return { destroy: () => cm?.off("vim-mode-change", report) };
  });
  return [vim(), reporter];
}
