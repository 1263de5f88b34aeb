import { createStore, type StoreApi } from "zustand/vanilla";

/** Null: everything there is. */
export type CommandCenterScope = "files" | null;

export interface WorkspaceShortcutTarget {
  serverId: string;
  workspaceId: string;
}

interface HeldModifiers {
  altDown: boolean;
  cmdOrCtrlDown: boolean;
}

export interface KeyboardShortcutsStore extends HeldModifiers {
  commandCenterOpen: boolean;
  commandCenterScope: CommandCenterScope;
  shortcutsDialogOpen: boolean;
  /** The settings are recording a new shortcut: until then no key does anything else. */
  capturingShortcut: boolean;
  /** The sidebar shows which number leads to which workspace. */
  showShortcutBadges: boolean;
  /** Where the numbers from 1 on lead. */
  sidebarShortcutWorkspaceTargets: readonly WorkspaceShortcutTarget[];
  setCommandCenterOpen: (open: boolean, scope?: CommandCenterScope) => void;
  setCommandCenterScope: (scope: CommandCenterScope) => void;
  setShortcutsDialogOpen: (open: boolean) => void;
  setCapturingShortcut: (capturing: boolean) => void;
  setSidebarShortcutWorkspaceTargets: (targets: readonly WorkspaceShortcutTarget[]) => void;
  setAltDown: (down: boolean) => void;
  setCmdOrCtrlDown: (down: boolean) => void;
  resetModifiers: () => void;
}

/** A key combination is over by then, and nothing has flashed up. */
const BADGE_DELAY_MS = 150;

/** What of the keyboard's own state several parts of the app share. */
export function createKeyboardShortcutsStore(): StoreApi<KeyboardShortcutsStore> {
  let badgeTimer: ReturnType<typeof setTimeout> | undefined;
  return createStore<KeyboardShortcutsStore>()((set, get) => {
    function hold(change: Partial<HeldModifiers>): void {
      const before = get();
      const { altDown, cmdOrCtrlDown } = { ...before, ...change };
      // A key that is held down tells so again and again.
      if (altDown === before.altDown && cmdOrCtrlDown === before.cmdOrCtrlDown) return;
      clearTimeout(badgeTimer);
      const isAnyHeld = altDown || cmdOrCtrlDown;
      if (isAnyHeld) badgeTimer = setTimeout(() => set({ showShortcutBadges: true }), BADGE_DELAY_MS);
      set({ altDown, cmdOrCtrlDown, showShortcutBadges: isAnyHeld && before.showShortcutBadges });
    }
    return {
      commandCenterOpen: false,
      commandCenterScope: null,
      shortcutsDialogOpen: false,
      capturingShortcut: false,
      altDown: false,
      cmdOrCtrlDown: false,
      showShortcutBadges: false,
      sidebarShortcutWorkspaceTargets: [],
      setCommandCenterOpen: (commandCenterOpen, scope = null) =>
        set({ commandCenterOpen, commandCenterScope: commandCenterOpen ? scope : null }),
      setCommandCenterScope: (commandCenterScope) => set({ commandCenterScope }),
      setShortcutsDialogOpen: (shortcutsDialogOpen) => set({ shortcutsDialogOpen }),
      setCapturingShortcut: (capturingShortcut) => set({ capturingShortcut }),
      setSidebarShortcutWorkspaceTargets: (sidebarShortcutWorkspaceTargets) => set({ sidebarShortcutWorkspaceTargets }),
      setAltDown: (altDown) => hold({ altDown }),
      setCmdOrCtrlDown: (cmdOrCtrlDown) => hold({ cmdOrCtrlDown }),
      resetModifiers: () => hold({ altDown: false, cmdOrCtrlDown: false }),
    };
  });
}

/** The instance that the app uses. */
export const keyboardShortcutsStore = createKeyboardShortcutsStore();
