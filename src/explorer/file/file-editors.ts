import { getIsAppActivelyVisible, subscribeAppActivelyVisible } from "@/device/app-visibility";
import { askBeforeLeaving } from "@/device/ask-before-leaving";
import { newId } from "@/base/random";
import { knowsOtherTabs } from "@/device/in-one-tab";
import { buildPanelInstanceKey, setPanelInstanceAttributes } from "@/panels/panes/panel-instance-attributes";
import { requireClient } from "@/session/require-client";
import { whenHostIsOnline, whenHostIsThere } from "@/session/sending/wait-for-host";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { findTab } from "@/session/workspace-layout/layout";
import { FileEditorModel, type EditorFile, type FileEditorSession } from "./file-editor-model";
import { toFileEditorObservation } from "./file-observation-source";
import {
  listLeftPlaces,
  subscribeLeftTexts,
  takeUpUnsavedText,
  UnsavedTextKeeper,
  type FileEditorPlace,
} from "./unsaved-text-keeper";
import { readFileToShow } from "./use-live-file";

interface OpenEditor {
  place: FileEditorPlace;
  readonly model: FileEditorModel;
  keeper: UnsavedTextKeeper;
  /** How many panels show it. */
  views: number;
  /** Its tab is gone, and the host does not have all of the text yet. */
  isClosed: boolean;
}

/** The editors that are on screen or hold unsaved text, by their place. */
const editors = new Map<string, OpenEditor>();
const editorsOfModels = new WeakMap<FileEditorModel, OpenEditor>();

function keyOf({ cwd, path, ...panel }: FileEditorPlace): string {
  return JSON.stringify([buildPanelInstanceKey(panel), cwd, path]);
}

/** Asks each time for the file's place, which can get another name, and for the host's client: each connection has its own. */
function createSession(getPlace: () => FileEditorPlace): FileEditorSession {
  return {
    async write(change) {
      const { serverId, cwd, path } = getPlace();
      return requireClient(serverId).writeFile({ cwd, path, ...change });
    },
    async read() {
      const { serverId, cwd, path } = getPlace();
      return toFileEditorObservation({ cwd, path }, await readFileToShow(requireClient(serverId), { cwd, path }));
    },
    whenOnline: async () => (await whenHostIsOnline(getPlace().serverId)) !== null,
  };
}

/** Where these are not the files' own keys. */
const panelKeys = new Map<string, string>();

/**
 * The key of a file's panel in its tab. It stays the same when the file gets another name, since a new panel would take the
 * focus from who is typing.
 */
export const getFilePanelKey = (place: FileEditorPlace): string => panelKeys.get(keyOf(place)) ?? keyOf(place);

/**
 * The editor of a file in a tab, made of the file when there is none yet. Unsaved text belongs to its tab, not to the
 * panel on screen: the editor stays, and the tab is marked, until the text is saved or given up.
 */
export function openFileEditor(place: FileEditorPlace, file: EditorFile): FileEditorModel {
  return findFileEditor(place) ?? follow(place, (session) => new FileEditorModel({ file, session }));
}

export function findFileEditor(place: FileEditorPlace): FileEditorModel | undefined {
  return editors.get(keyOf(place))?.model;
}

/** The file that an editor is for, in its tab. Another editor of the same has the same name. */
export const nameEditedFile = (model: FileEditorModel): string => keyOf(editorsOfModels.get(model)!.place);

/** The editor of a file that still has text to save: in this tab, of a tab that was closed, or of an earlier page. */
export async function findUnsavedEditor(place: FileEditorPlace): Promise<FileEditorModel | undefined> {
  const known = findFileEditor(place) ?? takeOverClosed(place);
  if (known) return known;
  const restored = await takeUpUnsavedText(place, ({ key, text }) =>
    findFileEditor(place) ? null : follow(place, (session) => FileEditorModel.restore(text, session), key),
  );
  return restored ?? findFileEditor(place);
}

/** The hosts whose texts are taken up as soon as other windows leave them. */
const followed = new Set<string>();

/**
 * Makes editors of what was typed in windows that are gone: their tabs are marked, they save, and follow when their file gets
 * another name, though nobody looks at them. To be called when the host is there.
 */
export async function reopenUnsavedEditors(serverId: string): Promise<void> {
  // Otherwise the windows may be there, and the texts wait until they are looked at.
  if (!knowsOtherTabs()) return;
  // A save that finds no host takes it for removed.
  await whenHostIsThere(serverId);
  const reopen = async () => {
    for (const place of await listLeftPlaces(serverId)) await findUnsavedEditor(place);
  };
  if (!followed.has(serverId)) subscribeLeftTexts(() => void reopen());
  followed.add(serverId);
  await reopen();
}

function takeOverClosed(place: FileEditorPlace): FileEditorModel | undefined {
  const { serverId, cwd, path } = place;
  const closed = [...editors.values()].find(
    ({ place: other, isClosed }) => isClosed && other.serverId === serverId && other.cwd === cwd && other.path === path,
  );
  if (!closed) return undefined;
  letGo(closed);
  Object.assign(closed, { place, isClosed: false });
  keep(closed);
  return closed.model;
}

/** Files of a folder have other names. Their texts go along, saved or not; `rename` gives nothing for all other files. */
export function moveFileEditors(
  { serverId, cwd }: Pick<FileEditorPlace, "serverId" | "cwd">,
  rename: (path: string) => string | undefined,
): void {
  const moves = [...editors.values()].flatMap((editor) => {
    const { place } = editor;
    const path = place.serverId === serverId && place.cwd === cwd ? rename(place.path) : undefined;
    return path === undefined ? [] : [{ editor, path }];
  });
  for (const { editor, path } of moves) {
    const { place, model, keeper } = editor;
    letGo(editor);
    const panelKey = getFilePanelKey(place);
    editor.place = { ...place, path };
    panelKeys.set(keyOf(editor.place), panelKey);
    panelKeys.set(keyOf(place), newId());
    editor.keeper = new UnsavedTextKeeper(editor.place, model);
    editor.keeper.keep();
    keeper.forget();
    keep(editor);
  }
}

function follow(
  place: FileEditorPlace,
  create: (session: FileEditorSession) => FileEditorModel,
  recordKey?: string,
): FileEditorModel {
  const model = create(createSession(() => editor.place));
  const keeper = new UnsavedTextKeeper(place, model, recordKey);
  const editor: OpenEditor = { place, model, keeper, views: 0, isClosed: false };
  editorsOfModels.set(model, editor);
  keep(editor);
  model.subscribe(() => {
    editor.keeper.follow();
    mark(editor);
    letGoIfUnused(editor);
  });
  return model;
}

/** Keeps the editor for as long as a panel shows it. Gives back what ends that. */
export function holdFileEditor(model: FileEditorModel): () => void {
  const editor = editorsOfModels.get(model);
  if (!editor) return () => {};
  // The editor may have been let go just before, when its last save had ended.
  keep(editor);
  editor.isClosed = false;
  editor.views += 1;
  return () => {
    editor.views -= 1;
    letGoIfUnused(editor);
  };
}

function keep(editor: OpenEditor): void {
  editors.set(keyOf(editor.place), editor);
  mark(editor);
  followTabs();
}

/** Tells the rest of the workspace of unsaved text. */
function mark({ place, model }: OpenEditor): void {
  const { modified } = model.getSnapshot();
  setPanelInstanceAttributes(place, { modified, suspendPendingSave: model.suspendAutosave, save: model.save });
}

function letGo(editor: OpenEditor): void {
  editors.delete(keyOf(editor.place));
  setPanelInstanceAttributes(editor.place, { modified: false });
  if (editors.size === 0) stopFollowing?.();
}

function letGoIfUnused(editor: OpenEditor): void {
  if (editor.views === 0 && editor.model.isSettled && editors.get(keyOf(editor.place)) === editor) letGo(editor);
}

function close(editor: OpenEditor): void {
  if (editor.model.isHeldBack) {
    // The person was asked, and has given the text up.
    editor.model.dispose();
    editor.keeper.forget();
    letGo(editor);
  } else {
    editor.isClosed = true;
    editor.model.flush();
    letGoIfUnused(editor);
  }
}

let stopFollowing: (() => void) | undefined;

/** While there are editors: sees to those whose tab is closed, and saves at once when the person leaves the app. */
function followTabs(): void {
  if (stopFollowing) return;
  const layouts = getWorkspaceLayoutStore();
  const unsubscribe = layouts.subscribe(({ getWorkspaceLayout }) => {
    for (const editor of editors.values()) {
      const { root } = getWorkspaceLayout(buildWorkspaceKey(editor.place));
      if (!editor.isClosed && !findTab(root, editor.place.tabId)) close(editor);
    }
  });
  const unsubscribeVisible = subscribeAppActivelyVisible(() => {
    if (getIsAppActivelyVisible()) return;
    for (const { model, keeper } of editors.values()) {
      model.flush();
      keeper.keep();
    }
  });
  // All other text is saved, or will be by the next page that opens the file.
  const stopAsking = askBeforeLeaving(() => {
    // A busy browser can end a page that it leaves before the page hears that it is out of sight.
    for (const { keeper } of editors.values()) keeper.keep();
    return [...editors.values()].some(({ model, keeper }) => {
      const { status, modified } = model.getSnapshot();
      return modified && (status === "error" || status === "conflict" || keeper.hasFailed);
    });
  });
  stopFollowing = () => {
    stopFollowing = undefined;
    unsubscribe();
    unsubscribeVisible();
    stopAsking();
  };
}
