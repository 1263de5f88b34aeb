/*
 * Shows a workspace's files as a tree and keeps what belongs to this one view: the name being
 * typed, the menu's subject and whether the start is done. Listings and the last error come from
 * the explorer state, open folders and sorting from the panel store. They are flattened into rows,
 * joined with the draft and handed to the list. Presses, names and menu choices come back through
 * callbacks that change those stores or ask the host, and the changed state draws new rows. An
 * error takes the place of the whole tree.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Keyboard, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ownEntry } from "@/base/own-entry";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { isExplorerPathWithin } from "@/panels/workspace-files/explorer-paths";
import type { FileExplorerActions } from "@/panels/workspace-files/file-explorer-actions";
import { useFileExplorerActions } from "@/panels/workspace-files/use-file-explorer-actions";
import type { FileExplorerEntry } from "@/protocol/file-messages";
import { useHostFeature } from "@/session/host-features";
import { ContextMenu, useContextMenu } from "@/ui/menu/context-menu";
import { coerceEventPoint } from "@/ui/menu/event-point";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";
import { EntryMenu } from "./entry-menu";
import {
  inBackground,
  initializeExplorer,
  reconcileRestoredExpandedPaths,
  refreshExplorerDirectories,
  setExpandedDirectoryPath,
  showHiddenFilesAndRestoreExpandedDirectories,
  toggleDirectory,
} from "./expanded-directories";
import { ExplorerError } from "./explorer-error";
import { ExplorerNotice } from "./explorer-notice";
import { flattenExplorerTree } from "./explorer-tree";
import { ExplorerTreeList } from "./explorer-tree-list";
import { FilesToolbar } from "./files-toolbar";
import { buildExplorerListRows, type ExplorerNameDraft } from "./list-rows";
import { ExplorerTreeProvider, type MenuSubject } from "./tree-context";
import { useEntryOperations } from "./use-entry-operations";
import { useExplorerState } from "./use-explorer-state";

export interface FileExplorerPaneProps {
  serverId: string;
  workspaceId?: string | undefined;
  workspaceRoot: string;
  /** Paths are relative to the workspace's root. */
  onOpenFile?: ((path: string) => void) | undefined;
  onOpenFileToSide?: ((path: string) => void) | undefined;
  onAddToChat?: ((path: string) => void) | undefined;
}

/** The files of a workspace, as a tree. */
export function FileExplorerPane(props: FileExplorerPaneProps) {
  const { serverId, workspaceId, workspaceRoot } = props;
  const { t } = useTranslation();
  const actions = useFileExplorerActions({ serverId, workspaceId, workspaceRoot });
  const { workspaceStateKey } = actions;
  // With an empty root or no state key there is nothing to list, so only a notice is shown. The
  // key on the menu builds Explorer anew for another host or workspace, so no draft, menu subject
  // or start flag carries over.
  return (
    <View style={styles.pane} {...withoutBrowserMenu}>
      {workspaceRoot && workspaceStateKey !== null ? (
        <ContextMenu key={`${serverId} ${workspaceStateKey}`}>
          <Explorer {...props} workspaceStateKey={workspaceStateKey} actions={actions} />
        </ContextMenu>
      ) : (
        <ExplorerNotice text={t("workspace.fileExplorer.states.unavailable")} isBad />
      )}
    </View>
  );
}

/**
 * Covers the whole pane, notices and toolbar too. Being typed as a plain object, it can be spread
 * on a View whatever props that declares.
 */
const withoutBrowserMenu: object = { onContextMenu: (event: Event) => event.preventDefault() };

interface ExplorerProps extends FileExplorerPaneProps {
  workspaceStateKey: string;
  actions: FileExplorerActions;
}

/**
 * The root counts as an open folder, also before any paths are stored.
 */
const rootAlone = ["."];
/**
 * Lists a folder without going there: the current path and the history stay as they are.
 */
const inPlace = { setCurrentPath: false, recordHistory: false };

function Explorer(props: ExplorerProps) {
  const { serverId, workspaceId, workspaceRoot, workspaceStateKey, actions, onOpenFile } = props;
  const { requestDirectoryListing, isHostOnline } = actions;
  const { t } = useTranslation();
  const place = { serverId, workspaceStateKey };
  const directories = useExplorerState(place, (state) => state.directories);
  const lastError = useExplorerState(place, (state) => state.lastError);
  const openPaths = usePanelStore((panels) => ownEntry(panels.expandedPathsByWorkspace, workspaceStateKey));
  // An empty list counts as none. The set must keep its identity between renders, since the start
  // effect and the rows depend on it and would otherwise run again each time.
  const expandedPaths = useMemo(() => new Set(openPaths?.length ? openPaths : rootAlone), [openPaths]);
  const sortOption = usePanelStore((panels) => panels.explorerSortOption);
  const showHiddenFiles = usePanelStore((panels) => panels.explorerShowHiddenFiles);
  // Without this feature the toolbar cannot add entries and the empty area has no menu; entries
  // still have theirs.
  const canChange = useHostFeature(serverId, "fsEntryOps");
  const hasLongPress = !useHasFinePointer();
  // There is one draft at a time, and a new one replaces it. It is compared by identity, so a
  // change must make a new object and never write into the old one.
  const [draft, setDraft] = useState<ExplorerNameDraft | null>(null);
  // Null before the first menu, and also while the menu is that of the empty area.
  const [subject, setSubject] = useState<MenuSubject | null>(null);
  const menu = useContextMenu();
  const { setExpandedPathsForWorkspace, setExplorerSortOption, toggleExplorerShowHiddenFiles } =
    getPanelStore().getState();

  // Listed once the host is connected and the panel on screen. What is known already is shown without either.
  const isConnected = useHostRuntimeIsConnected(serverId);
  const isActive = useRetainedPanelActive();
  const isKnown = directories.has(".");
  // Tells that a start has succeeded. It is cleared again if the host is lost while hidden folders
  // are being restored, so that the next start runs in full.
  const hasInitializedRef = useRef(false);
  // Serves for `refetch` and the `isFetching` flag. Being disabled, it does not run by itself, and
  // its result is not read here: the tree draws from the explorer state.
  const refresh = useQuery({
    queryKey: ["fileExplorerRefresh", serverId, workspaceStateKey],
    queryFn: () => refreshExplorerDirectories({ hasWorkspaceScope: true, expandedPaths, requestDirectoryListing }),
    enabled: false,
  });
  // A folder that was opened while the host was away has an error in the tree's place.
  const recover = useStableEvent(() => {
    // Before the first start the effect further down does the listing; after it, that effect asks
    // for nothing more, so an error needs a refresh to go away.
    if (hasInitializedRef.current && lastError !== null) void refresh.refetch();
  });
  // `lastError` is read inside the stable event and is no dependency here. Otherwise each new
  // error would start another refresh, and a lasting failure would repeat without end.
  useEffect(() => {
    if (isActive && isConnected) recover();
  }, [isActive, isConnected, recover]);
  // Runs at each change of its dependencies, and the ref makes a successful start count once. Off
  // screen it has no scope. On screen it waits for the connection only if the root is known; with
  // no root to show it asks even without one.
  useEffect(() => {
    void initializeExplorer({
      hasWorkspaceScope: isActive && (isConnected || !isKnown),
      hasInitializedRef,
      workspaceStateKey,
      persistedExpandedPaths: expandedPaths,
      showHiddenFiles,
      requestDirectoryListing,
      isHostOnline,
      setExpandedPathsForWorkspace,
    });
  }, [
    isActive,
    isConnected,
    isKnown,
    workspaceStateKey,
    expandedPaths,
    showHiddenFiles,
    requestDirectoryListing,
    isHostOnline,
    setExpandedPathsForWorkspace,
  ]);

  const openFile = (path: string) => onOpenFile?.(path);
  const operations = useEntryOperations({ ...place, workspaceId, workspaceRoot, actions, expandedPaths, openFile });

  const pressEntry = useStableEvent((entry: FileExplorerEntry) => {
    // On a phone a tap leaves the focus in the field for a name.
    if (draft) Keyboard.dismiss();
    // Folders are selected too, so the keyboard goes on from the row that was pressed.
    actions.selectExplorerEntry(entry.path);
    if (entry.kind === "file") openFile(entry.path);
    else
      toggleDirectory({
        entry,
        workspaceStateKey,
        expandedPaths,
        directories,
        requestDirectoryListing,
        setExpandedPathsForWorkspace,
      });
  });
  // With an entry, selects it and opens its menu. With null the menu is for the empty area, and
  // there is none if the host cannot change files.
  const openMenu = useStableEvent((next: MenuSubject | null, event: unknown) => {
    if (next) actions.selectExplorerEntry(next.entry.path);
    else if (!canChange) return;
    const point = coerceEventPoint(event);
    setSubject(next);
    // A point becomes a rectangle of no size, so the menu opens just there; an event without a
    // position leaves no anchor.
    menu.setAnchorRect(point ? { x: point.pageX, y: point.pageY, width: 0, height: 0 } : null);
    menu.setOpen(true);
  });
  // A new object would draw all readers of the context again at each render. The two handlers are
  // stable events, so the value changes only with the workspace or the kind of pointer.
  const tree = useMemo(
    () => ({ serverId, workspaceStateKey, workspaceId, hasLongPress, pressEntry, openMenu }),
    [serverId, workspaceStateKey, workspaceId, hasLongPress, pressEntry, openMenu],
  );

  // The parent is opened first, as a field in a closed folder would not be seen; the root needs no
  // opening. Its listing is asked for only if it is not known, and the draft does not wait for
  // that.
  function nameNewEntry(parentPath: string, kind: FileExplorerEntry["kind"]): void {
    if (parentPath !== ".") {
      setExpandedPathsForWorkspace(workspaceStateKey, (currentExpandedPaths) =>
        setExpandedDirectoryPath({ currentExpandedPaths, directoryPath: parentPath, expanded: true }),
      );
      if (!directories.has(parentPath)) void requestDirectoryListing(parentPath, inPlace);
    }
    setDraft({ type: "create", parentPath, kind, name: "", takesFocus: true });
  }
  // Sends the trimmed name, so " b.ts " goes out as "b.ts". On success the draft goes away; on
  // failure it returns as a field, which takes the focus only if the person had not left it.
  async function commitName(named: ExplorerNameDraft, text: string, isLeaving: boolean): Promise<void> {
    const name = text.trim();
    // Left as it was, also where it begins or ends with a space.
    if (named.type === "rename" && [text, name].includes(named.entry.name)) return setDraft(null);
    // `isSent` puts a plain row in the field's place while the host works. This very object is how
    // the draft is recognised after the wait, and a failure spreads `named` instead, which brings
    // the field back.
    const sent = { ...named, name, isSent: true };
    setDraft(sent);
    const isDone = await operations.commitName(named, name);
    // What was typed comes back, unless another name is being typed by now.
    setDraft((current) => (current !== sent ? current : isDone ? null : { ...named, name, takesFocus: !isLeaving }));
  }

  async function toggleHiddenFiles(): Promise<void> {
    const rootDirectory = directories.get(".");
    // Hiding needs no listings, and without the root there is nothing to restore, so both just
    // flip the setting. It is read from the store, as the rendered value may be behind after two
    // quick presses.
    if (getPanelStore().getState().explorerShowHiddenFiles || !rootDirectory) return toggleExplorerShowHiddenFiles();
    const restoredExpandedPaths = await showHiddenFilesAndRestoreExpandedDirectories({
      rootDirectory,
      persistedExpandedPaths: expandedPaths,
      showHiddenFiles: toggleExplorerShowHiddenFiles,
      // In the background, so that a folder which cannot be listed does not cost the tree.
      requestDirectoryListing: (path) => requestDirectoryListing(path, inBackground),
    });
    // Without the host no folder is closed: the start finds out which are there when it is back.
    if (!isHostOnline()) {
      hasInitializedRef.current = false;
      return;
    }
    // `expandedPaths` is still the set from before the wait, and `current` is what is open after
    // it. What differs was opened or closed meanwhile and wins: if src was open before and is not
    // now, it stays closed even though it was restored.
    setExpandedPathsForWorkspace(workspaceStateKey, (current) =>
      reconcileRestoredExpandedPaths({
        persistedExpandedPaths: expandedPaths,
        currentExpandedPaths: new Set(current),
        restoredExpandedPaths,
      }),
    );
  }

  const rows = useMemo(
    () => flattenExplorerTree({ directories, expandedPaths, sortOption, showHiddenFiles }),
    [directories, expandedPaths, sortOption, showHiddenFiles],
  );
  // The draft is joined in a step of its own, so a change to it does not flatten the tree again.
  const listRows = useMemo(() => buildExplorerListRows(rows, draft), [rows, draft]);

  // An error goes before a tree that is known. These returns must stay below all the hooks, or the
  // number of hooks would differ between renders.
  if (lastError !== null) return <ExplorerError place={place} error={lastError} actions={actions} />;
  if (!isKnown) return <ExplorerNotice text={t("workspace.fileExplorer.states.loading")} isLoading />;
  return (
    <ExplorerTreeProvider value={tree}>
      <FilesToolbar
        sortOption={sortOption}
        onSort={setExplorerSortOption}
        showHiddenFiles={showHiddenFiles}
        onToggleHiddenFiles={() => void toggleHiddenFiles()}
        isRefreshing={refresh.isFetching}
        onRefresh={() => void refresh.refetch()}
        onNewEntry={canChange ? (kind) => nameNewEntry(".", kind) : undefined}
      />
      <View
        ref={menu.triggerRef}
        testID="files-empty-area"
        style={styles.pane}
        {...{
          onContextMenu: (event: Event) => {
            event.preventDefault();
            openMenu(null, event);
          },
        }}
      >
        {listRows.length === 0 ? (
          <ExplorerNotice text={t(`workspace.fileExplorer.empty.${showHiddenFiles ? "noFiles" : "noVisibleFiles"}`)} />
        ) : (
          <ExplorerTreeList
            listRows={listRows}
            expandedPaths={expandedPaths}
            selectEntry={actions.selectExplorerEntry}
            onCommitName={(named, name, { isLeaving }) => void commitName(named, name, isLeaving)}
            onCancelName={() => setDraft(null)}
            onPutNameAside={(named, name) =>
              setDraft((current) => (current === named ? { ...named, name, takesFocus: false } : current))
            }
          />
        )}
      </View>
      <EntryMenu
        serverId={serverId}
        workspaceId={workspaceId}
        workspaceRoot={workspaceRoot}
        subject={subject}
        isExpanded={subject !== null && expandedPaths.has(subject.entry.path)}
        operations={operations}
        onNewEntry={nameNewEntry}
        onRename={(entry) => setDraft({ type: "rename", entry, name: entry.name, takesFocus: true })}
        onCollapse={(path) =>
          setExpandedPathsForWorkspace(workspaceStateKey, (open) =>
            open.filter((openPath) => !isExplorerPathWithin(openPath, path)),
          )
        }
        onOpenToSide={props.onOpenFileToSide}
        onAddToChat={props.onAddToChat}
      />
    </ExplorerTreeProvider>
  );
}

/**
 * On the web a flex child does not shrink below its content by default; a minimum of 0 lets the
 * list scroll inside the pane instead of stretching it.
 */
const styles = StyleSheet.create({ pane: { flex: 1, minHeight: 0 } });
