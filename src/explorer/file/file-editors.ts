import { askBeforeLeaving } from "@/device/ask-before-leaving";
import { getIsAppActivelyVisible, subscribeAppActivelyVisible } from "@/device/app-visibility";
import {
  buildPanelInstanceKey,
  setPanelInstanceAttributes,
  type PanelInstance,
} from "@/panels/panes/panel-instance-attributes";
import { requireClient } from "@/session/require-client";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { findTab } from "@/session/workspace-layout/layout";
import { FileEditorModel, type EditorFile, type FileEditorSession } from "./file-editor-model";
import { toFileEditorObservation } from "./file-observation-source";
import type { FileReadTarget } from "./live-file-model";
import { readFileToShow } from "./use-live-file";

/** A file in the tab that edits it. */
export interface FileEditorPlace extends PanelInstance, FileReadTarget {}

interface OpenEditor {
  place: FileEditorPlace;
  model: FileEditorModel;
  /** How many panels show it. */
  views: number;
}

const editors = new Map<string, OpenEditor>();

function keyOf({ cwd, path, ...panel }: FileEditorPlace): string {
  return JSON.stringify([buildPanelInstanceKey(panel), cwd, path]);
}

/** Asks for the host's client each time: with another connection comes another one. */
function createSession({ serverId, cwd, path }: FileEditorPlace): FileEditorSession {
  return {
    write: async (change) => requireClient(serverId).writeFile({ cwd, path, ...change }),
    async read() {
      const target = { cwd, path };
      return toFileEditorObservation(target, await readFileToShow(requireClient(serverId), target));
    },
  };
}

/**
 * The editor of a file in a tab, made of the file when there is none yet. Unsaved text belongs to its tab, not to the
 * panel on screen: the editor stays, and the tab is marked, until the text is saved or its tab closed.
 */
export function openFileEditor(place: FileEditorPlace, file: EditorFile): FileEditorModel {
  const known = findFileEditor(place);
  if (known) return known;
  const model = new FileEditorModel({ file, session: createSession(place) });
  const suspendPendingSave = () => model.suspendAutosave();
  model.subscribe(() => {
    setPanelInstanceAttributes(place, { modified: model.getSnapshot().modified, suspendPendingSave });
    letGoIfUnused(keyOf(place));
  });
  keep(place, model);
  return model;
}

export function findFileEditor(place: FileEditorPlace): FileEditorModel | undefined {
  return editors.get(keyOf(place))?.model;
}

/** Keeps the editor for as long as a panel shows it. Gives back what ends that. */
export function holdFileEditor(place: FileEditorPlace, model: FileEditorModel): () => void {
  // Its last save may have ended just before the panel was there.
  const editor = editors.get(keyOf(place)) ?? keep(place, model);
  editor.views += 1;
  return () => {
    editor.views -= 1;
    letGoIfUnused(keyOf(place));
  };
}

function keep(place: FileEditorPlace, model: FileEditorModel): OpenEditor {
  const editor = { place, model, views: 0 };
  editors.set(keyOf(place), editor);
  followTabs();
  return editor;
}

function letGo(key: string): void {
  editors.delete(key);
  if (editors.size === 0) stopFollowing?.();
}

function letGoIfUnused(key: string): void {
  const editor = editors.get(key);
  if (editor?.views === 0 && editor.model.isSettled) letGo(key);
}

let stopFollowing: (() => void) | undefined;

/** While there are editors: gives up those whose tab is closed, and saves at once when the person leaves the app. */
function followTabs(): void {
  if (stopFollowing) return;
  const layouts = getWorkspaceLayoutStore();
  const unsubscribe = layouts.subscribe(({ getWorkspaceLayout }) => {
    for (const [key, editor] of editors) {
      const { root } = getWorkspaceLayout(buildWorkspaceKey(editor.place));
      if (findTab(root, editor.place.tabId)) continue;
      editor.model.dispose();
      setPanelInstanceAttributes(editor.place, { modified: false });
      letGo(key);
    }
  });
  const unsubscribeVisible = subscribeAppActivelyVisible(() => {
    if (getIsAppActivelyVisible()) return;
    for (const { model } of editors.values()) model.flush();
  });
  // What saves itself is on its way by then.
  const stopAsking = askBeforeLeaving(() =>
    [...editors.values()].some(({ model }) => {
      const { status, modified } = model.getSnapshot();
      return modified && (status === "error" || status === "conflict");
    }),
  );
  stopFollowing = () => {
    stopFollowing = undefined;
    unsubscribe();
    unsubscribeVisible();
    stopAsking();
  };
}
