import { getDesktopHost } from "@/device/desktop-bridge";
import { followDesktopEvent } from "@/device/desktop-events";
import { isImeComposingKeyboardEvent } from "@/ui/keyboard/is-ime-composing";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { dispatchTopWebOverlayKeyDown, hasActiveWebOverlay } from "@/ui/overlays/overlay-stack";
import {
  buildBrowserKeyboardPolicy,
  parseBrowserShortcutInput,
  shouldPublishBrowserShortcutPolicy,
  type BrowserKeyboardPolicy,
} from "@/ui/shortcuts/browser-keyboard-policy";
import { pressesTarget } from "@/ui/shortcuts/presses-target";
import {
  idleChordState,
  resolveKeyboardShortcut,
  type KeyboardShortcutMatch,
  type ShortcutPlatform,
} from "@/ui/shortcuts/resolve-keyboard-shortcut";
import type { ShortcutKeyEvent } from "@/ui/shortcuts/shortcut-combo";
import { getWorkspaceIndexJumpModifierKey } from "@/ui/shortcuts/shortcut-help";
import { getShortcutOverridesStore } from "@/ui/shortcuts/shortcut-overrides-store";
import { resolveKeyboardFocusScope } from "./keyboard-focus-scope";

interface KeyListener extends ShortcutPlatform {
  /**
   * Carries out a shortcut. Only when it answers true is the key kept from the focused control. There is no event when
   * the key comes from a page in a tab of the desktop window.
   */
  run: (match: KeyboardShortcutMatch, event: KeyboardEvent | null) => boolean;
  isOnSettings: () => boolean;
  /** Where not all shortcuts count, the actions of those that do. */
  actions?: readonly string[] | undefined;
}

/**
 * Only what goes one step on does so again while its keys are held down. Anything else would open and close in turn, take
 * away one after the other, or stop an agent with the Escape that has closed a dialog. (The bindings don't say so, since
 * the desktop shell would then have a held Ctrl+W for itself, and close the window.)
 */
function goesOn({ action, payload }: KeyboardShortcutMatch): boolean {
  return (payload !== null && "delta" in payload) || /^workspace\.pane\.(?:focus|move-tab)\./.test(action);
}

/**
 * Whether a dialog has the keyboard. Nobody would see what a shortcut does behind it, and the next letters could go there.
 * The command center and the list of shortcuts have keys of their own, and a message field keeps its own anywhere. (A menu
 * names the shortcuts of its items: these have to work.)
 */
function isInDialog({ target }: KeyboardEvent): boolean {
  const { commandCenterOpen, shortcutsDialogOpen } = keyboardShortcutsStore.getState();
  if (commandCenterOpen || shortcutsDialogOpen || !(target instanceof Element)) return false;
  return target.closest("[aria-modal=true]") !== null && !target.closest("[data-testid=message-input-root]");
}

/** Tells the desktop shell which keys of the pages in its tabs the app wants; without any, they keep them all. */
export function publishBrowserKeyboardPolicy(policy: BrowserKeyboardPolicy = { prefixes: [], menuPrefixes: [] }): void {
  const browser = getDesktopHost()?.browser;
  void (async () => browser?.setShortcutPolicy?.(policy))().catch(() => {}); // an older shell
}

/**
 * Hears every key before the focused control does, and runs the shortcuts among them. What it needs to know it reads
 * when the key is pressed, so that nothing is drawn or built for a typed letter. The returned function ends it.
 */
export function listenToKeys({ isMac, isDesktop, run, isOnSettings, actions }: KeyListener): () => void {
  const platform = { isMac, isDesktop };
  const shortcuts = keyboardShortcutsStore;
  const overrides = getShortcutOverridesStore();
  const readBindings = () => overrides.getState().bindings.filter(({ action }) => !actions || actions.includes(action));
  let bindings = readBindings();
  let jumpModifier = getWorkspaceIndexJumpModifierKey(platform, bindings);
  let chordState = idleChordState;
  /** Of the key that was pressed last, if it was kept from the focused control. */
  let keptCode: string | null = null;

  function publishPolicy(): void {
    if (isDesktop) publishBrowserKeyboardPolicy(buildBrowserKeyboardPolicy({ ...platform, bindings, chordState }));
  }

  function resetChord(): void {
    chordState = idleChordState;
    publishPolicy();
  }

  function resetModifiers(): void {
    shortcuts.getState().resetModifiers();
  }

  function holdJumpModifier(isHeld: boolean): void {
    const { setCmdOrCtrlDown, setAltDown } = shortcuts.getState();
    (isDesktop ? setCmdOrCtrlDown : setAltDown)(isHeld);
  }

  function runUnlessCovered(match: KeyboardShortcutMatch, event: KeyboardEvent | null): boolean {
    if (!event || !isInDialog(event)) return run(match, event);
    // The browser must not get the shortcut either: Ctrl+O, say, would open a file in place of the app.
    return event.ctrlKey || event.metaKey || event.altKey;
  }

  function handleKey(pressed: ShortcutKeyEvent, event: KeyboardEvent | null): void {
    if (pressed.repeat && chordState.step > 0) {
      // The same step still, not the next one.
      event?.preventDefault();
      event?.stopPropagation();
      return;
    }
    const { commandCenterOpen } = shortcuts.getState();
    const previousChordState = chordState;
    const { match, nextChordState, preventDefault } = resolveKeyboardShortcut({
      event: pressed,
      context: {
        ...platform,
        commandCenterOpen,
        get focusScope() {
          return event ? resolveKeyboardFocusScope({ target: event.target, commandCenterOpen }) : "browser";
        },
      },
      chordState,
      onChordReset: resetChord,
      bindings,
    });
    chordState = nextChordState;
    if (shouldPublishBrowserShortcutPolicy({ isBrowserInput: !event, previousChordState, nextChordState }))
      publishPolicy();
    // Once a key has done its work, holding it down must not type into a field that has opened, or move the focus.
    const isHeld = pressed.repeat && !(match && goesOn(match));
    const isHandled = isHeld ? pressed.code === keptCode : match !== null && runUnlessCovered(match, event);
    if (!pressed.repeat) keptCode = isHandled && match?.preventDefault ? pressed.code : null;
    if (preventDefault || (isHandled && match?.preventDefault !== false)) event?.preventDefault();
    if (preventDefault || (isHandled && match?.stopPropagation !== false)) event?.stopPropagation();
  }

  function handleKeyDown(event: KeyboardEvent): void {
    if (document.visibilityState !== "visible" || dispatchTopWebOverlayKeyDown(event)) return;
    const { altDown, cmdOrCtrlDown, capturingShortcut } = shortcuts.getState();
    if (isImeComposingKeyboardEvent(event) || capturingShortcut) return;
    // An overlay in the settings may close on Escape by itself, without having been asked above. The same key must not
    // leave the settings too.
    if (event.key === "Escape" && isOnSettings() && hasActiveWebOverlay()) return;
    if (event.key === jumpModifier && !event.shiftKey) holdJumpModifier(true);
    if (event.key === "Shift" && (altDown || cmdOrCtrlDown)) resetModifiers();
    if (chordState.step === 0 && pressesTarget(event, event.target)) return;
    handleKey(event, event);
  }

  function handleKeyUp(event: KeyboardEvent): void {
    if (event.key === jumpModifier) holdJumpModifier(false);
  }

  const stopOverrides = overrides.subscribe((state, before) => {
    if (state.bindings === before.bindings) return;
    bindings = readBindings();
    const previous = jumpModifier;
    jumpModifier = getWorkspaceIndexJumpModifierKey(platform, bindings);
    if (jumpModifier !== previous) resetModifiers();
    publishPolicy();
  });
  const stopBrowserKeys = isDesktop
    ? followDesktopEvent("browser-shortcut-input", (payload) => {
        const pressed = parseBrowserShortcutInput(payload);
        if (pressed) handleKey(pressed, null);
      })
    : undefined;
  window.addEventListener("keydown", handleKeyDown, true);
  window.addEventListener("keyup", handleKeyUp, true);
  window.addEventListener("blur", resetModifiers);
  document.addEventListener("visibilitychange", resetModifiers);
  publishPolicy();

  return () => {
    if (chordState.timeoutId !== null) clearTimeout(chordState.timeoutId);
    window.removeEventListener("keydown", handleKeyDown, true);
    window.removeEventListener("keyup", handleKeyUp, true);
    window.removeEventListener("blur", resetModifiers);
    document.removeEventListener("visibilitychange", resetModifiers);
    stopOverrides();
    stopBrowserKeys?.();
    // The release of a held key will not reach the page.
    resetModifiers();
  };
}
