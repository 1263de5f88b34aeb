import { createStore, type StoreApi } from "zustand/vanilla";
import type { TerminalRestore } from "@/protocol/terminal-messages";
import { DEFAULT_TERMINAL_INPUT_MODE_STATE, type TerminalInputModeState } from "../input/terminal-input-modes";
import { hasPendingTerminalModifiers, resolvePendingModifierDataInput } from "../input/modifier-latch";
import {
  dispatchTerminalKeyInput,
  EMPTY_TERMINAL_KEY_MODIFIERS,
  type TerminalKeyInput,
  type TerminalKeyModifiers,
} from "../input/terminal-keys";
import {
  applyTerminalRendererReadyChange,
  resolveTerminalStreamTarget,
  shouldReplayTerminalSnapshotForRenderer,
} from "../renderer/renderer-readiness";
import type { TerminalRendererHandle, TerminalRendererReadyChange } from "../renderer/terminal-renderer";
import { createTerminalResizeDebouncer, type TerminalResizeRequest } from "../size/resize-debouncer";
import {
  canRequestFocusClaim,
  EMPTY_FOCUS_CLAIM_STATE,
  reconcileFocusClaim,
  resolveTerminalResizeClaim,
  settleFocusClaim,
} from "../size/size-claims";
import { terminalSizesEqual, type TerminalSize } from "../size/terminal-size";
import { resolveTerminalRestoreOptions } from "../stream/terminal-restore-options";
import { getWorkspaceTerminalSession, terminalScopeKey } from "../stream/terminal-snapshots";
import { TerminalStreamController, type TerminalClient } from "../stream/terminal-stream-controller";

export interface TerminalPlace {
  serverId: string;
  /** The workspace's directory. */
  cwd: string;
  terminalId: string;
}

/** What the pane's surroundings say. */
export interface TerminalPaneFacts {
  client: TerminalClient | null;
  isConnected: boolean;
  /** The workspace is on screen, and in its pane this tab. */
  isActive: boolean;
  isPaneFocused: boolean;
  takesKeyboard: boolean;
  isAppActivelyVisible: boolean;
  isCompact: boolean;
  scrollbackLines: number;
  supportsRestoreModes: boolean;
  supportsSizeOwnership: boolean;
}

export interface TerminalPaneState {
  isAttaching: boolean;
  streamError: string | null;
  /** The terminal whose renderer can draw. */
  rendererReadyStreamKey: string | null;
  /** There is no renderer that could draw it. */
  isRendererUnavailable: boolean;
  /** Held on the virtual keyboard for the next key. */
  pendingModifiers: TerminalKeyModifiers;
  hasSelection: boolean;
  focusRequestToken: number;
  resizeRequestToken: number;
}

const initialState: TerminalPaneState = {
  isAttaching: false,
  streamError: null,
  rendererReadyStreamKey: null,
  isRendererUnavailable: false,
  pendingModifiers: EMPTY_TERMINAL_KEY_MODIFIERS,
  hasSelection: false,
  focusRequestToken: 0,
  resizeRequestToken: 0,
};

const RESIZE_DELAY_MS = 100;
/** What was typed so shortly before the line was lost may not have arrived. */
const ON_THE_WAY_MS = 1000;
/** Sent without a key, to programs that want to know whether the terminal has the focus. */
const focusReports = ["\x1b[I", "\x1b[O"];
/** While the keyboard of a phone comes or goes, the room for the terminal changes a few times. */
const KEYBOARD_SETTLING_MS = [0, 48, 144, 320];

/**
 * Joins one terminal of a host with what draws it, and decides when to follow it, whose size it has and what is typed.
 * Output goes straight through: it changes no state, and so draws nothing of the pane.
 */
export class TerminalPaneModel {
  readonly store: StoreApi<TerminalPaneState> = createStore(() => initialState);
  readonly streamKey: string;
  readonly #place: TerminalPlace;
  readonly #snapshots;
  readonly #debouncer = createTerminalResizeDebouncer({
    delayMs: RESIZE_DELAY_MS,
    emit: (request) => this.#sendSize(request),
  });
  #facts: TerminalPaneFacts | null = null;
  #renderer: TerminalRendererHandle | null = null;
  #controller: TerminalStreamController | null = null;
  #measuredSize: TerminalSize | null = null;
  #sentSize: TerminalSize | null = null;
  /** The terminal has a size that someone else gave it, and its older lines are not all here. */
  #isLookingOn = false;
  #focusClaim = EMPTY_FOCUS_CLAIM_STATE;
  #inputModes = DEFAULT_TERMINAL_INPUT_MODE_STATE;
  #hasAutoFocus = false;
  #typedAt = 0;
  /** The person has yet to come back to the terminal. */
  #hasLetGo = false;
  /** When the terminal last said something. */
  #heardAt = 0;
  #keyboardTimers: ReturnType<typeof setTimeout>[] = [];

  constructor(place: TerminalPlace) {
    this.#place = place;
    const scopeKey = terminalScopeKey(place);
    this.streamKey = `${scopeKey}:${place.terminalId}`;
    ({ snapshots: this.#snapshots } = getWorkspaceTerminalSession({ scopeKey }));
  }

  get renderer(): TerminalRendererHandle | null {
    return this.#renderer;
  }

  /** For `ref`. */
  readonly setRenderer = (renderer: TerminalRendererHandle | null): void => {
    this.#renderer = renderer;
  };

  get lastSnapshot() {
    return this.#snapshots.get(this.#place);
  }

  /** Call it after each drawing of the pane. */
  update(facts: TerminalPaneFacts): void {
    const before = this.#facts;
    this.#facts = facts;
    if (!before || before.client !== facts.client || before.isConnected !== facts.isConnected) {
      // A dead line is silent for long before anyone notices, and nothing that is typed meanwhile arrives.
      if (before && this.#typedAt > Math.min(this.#heardAt, Date.now() - ON_THE_WAY_MS)) this.#letGo();
      this.#connect(facts);
    }
    this.#follow();
    this.#focusOnArrival(facts);
  }

  /** Ends all that the model has begun. The next update begins anew. */
  release(): void {
    this.#facts = null;
    this.#controller?.dispose();
    this.#controller = null;
    this.#debouncer.cancel();
    this.#keyboardTimers.forEach(clearTimeout);
  }

  rendererReady(change: TerminalRendererReadyChange): void {
    const { rendererReadyStreamKey: before } = this.store.getState();
    this.store.setState({
      rendererReadyStreamKey: applyTerminalRendererReadyChange(before, change),
      isRendererUnavailable: change.isUnavailable ?? false,
    });
    if (shouldReplayTerminalSnapshotForRenderer({ change, terminalStreamKey: this.streamKey })) {
      const snapshot = this.lastSnapshot;
      if (snapshot) this.#renderer?.renderSnapshot(snapshot);
    }
    this.#follow();
  }

  /** Asks for all that the terminal shows now. */
  followAnew(): void {
    if (this.#lastTarget === null) return;
    this.#controller?.setTerminal({ terminalId: null });
    this.#controller?.setTerminal({ terminalId: this.#lastTarget });
  }

  /** The person came into the terminal. A host that knows no owners does not say when another device has resized it. */
  focused(): void {
    this.#hasLetGo = false;
    if (!this.#canClaim()) return;
    if (this.#isLookingOn || !this.#facts?.supportsSizeOwnership) this.#takeOver();
  }

  resized({ rows, cols, ...claim }: TerminalResizeRequest): void {
    if (!(rows > 0 && cols > 0)) return;
    this.#measuredSize = { rows: Math.floor(rows), cols: Math.floor(cols) };
    this.#debouncer.schedule({ ...this.#measuredSize, ...claim });
  }

  setInputModes(modes: TerminalInputModeState): void {
    this.#inputModes = modes;
  }

  setSelection(hasSelection: boolean): void {
    this.store.setState({ hasSelection });
  }

  toggleModifier(modifier: keyof TerminalKeyModifiers): void {
    const { pendingModifiers } = this.store.getState();
    this.store.setState({ pendingModifiers: { ...pendingModifiers, [modifier]: !pendingModifiers[modifier] } });
  }

  releaseModifiers(): void {
    this.store.setState({ pendingModifiers: EMPTY_TERMINAL_KEY_MODIFIERS });
  }

  typeText(data: string): void {
    if (!data) return;
    const { pendingModifiers } = this.store.getState();
    if (hasPendingTerminalModifiers(pendingModifiers)) {
      const latched = resolvePendingModifierDataInput({ data });
      if (latched.clearPendingModifiers) this.releaseModifiers();
      if (latched.mode === "key") return this.typeKey({ key: latched.key, ...pendingModifiers, meta: false });
    }
    this.#send(data);
  }

  typeKey(keyInput: TerminalKeyInput): void {
    this.#renderer?.followOutput();
    dispatchTerminalKeyInput({ keyInput, inputMode: this.#inputModes, sendData: (data) => this.#send(data) });
  }

  /** A key of the virtual keyboard goes together with those that are held on it. */
  pressVirtualKey(key: string): void {
    const { pendingModifiers } = this.store.getState();
    this.releaseModifiers();
    // Enter would run the half command: the first key only leads back.
    if (this.#line && this.#hasLetGo) this.#hasLetGo = false;
    else this.typeKey({ key, ...pendingModifiers, meta: false });
    if (this.#line) this.requestFocus();
  }

  requestFocus(): void {
    this.store.setState(({ focusRequestToken }) => ({ focusRequestToken: focusRequestToken + 1 }));
  }

  requestSize(): void {
    this.store.setState(({ resizeRequestToken }) => ({ resizeRequestToken: resizeRequestToken + 1 }));
  }

  keyboardMoved(): void {
    this.#keyboardTimers.forEach(clearTimeout);
    this.requestSize();
    const last = KEYBOARD_SETTLING_MS.at(-1);
    this.#keyboardTimers = KEYBOARD_SETTLING_MS.map((delay) =>
      setTimeout(() => {
        this.requestSize();
        if (delay === last) this.#renderer?.claimSize();
      }, delay),
    );
  }

  #connect({ client, isConnected }: TerminalPaneFacts): void {
    this.#controller?.dispose();
    this.#controller = null;
    if (!client || !isConnected) return;
    const { terminalId } = this.#place;
    this.#controller = new TerminalStreamController({
      client,
      getRestoreOptions: () => this.#prepareRestore(),
      getPreferredSize: () => (this.#canClaim() ? this.#measuredSize : null),
      onSnapshot: ({ state }) => {
        this.#isLookingOn = !terminalSizesEqual(state, this.#sentSize);
        this.#snapshots.set({ terminalId, state });
        this.#renderer?.renderSnapshot(state);
      },
      onRestore: ({ data }) => {
        this.#snapshots.clear({ terminalId });
        this.#renderer?.restoreOutput(data);
      },
      onOutput: ({ data }) => {
        this.#heardAt = Date.now();
        this.#renderer?.writeOutput(data);
      },
      onExit: () => {
        this.#snapshots.clear({ terminalId });
        this.#renderer?.clear();
        this.releaseModifiers();
      },
      onStatusChange: ({ isAttaching, error }) => this.store.setState({ isAttaching, streamError: error }),
    });
  }

  /** The host draws its answer in the size that is claimed with the question, so the renderer takes it right away. */
  #prepareRestore(): TerminalRestore | undefined {
    const { supportsRestoreModes, scrollbackLines } = this.#facts!;
    const size = this.#measuredSize;
    const canClaimSize = this.#canClaim();
    if (canClaimSize && size) {
      this.#renderer?.adoptSize(size);
      this.#sentSize = size;
      this.#focusClaim = { requestedKey: null, claimedKey: this.streamKey };
    }
    this.#isLookingOn = !canClaimSize;
    return resolveTerminalRestoreOptions({
      supportsTerminalRestoreModes: supportsRestoreModes,
      canClaimSize,
      size,
      scrollbackLines,
    });
  }

  #follow(): void {
    if (!this.#facts) return;
    const { terminalId } = this.#place;
    const target = resolveTerminalStreamTarget({
      terminalId,
      terminalStreamKey: this.streamKey,
      rendererReadyStreamKey: this.store.getState().rendererReadyStreamKey,
      isWorkspaceFocused: this.#facts.isActive,
    });
    this.#followTarget(target);
    const { state, shouldRequest } = reconcileFocusClaim(this.#focusClaim, {
      key: this.#facts.isPaneFocused ? this.streamKey : null,
      canRequest: this.#canClaim(),
    });
    this.#focusClaim = state;
    if (shouldRequest) this.#takeOver();
  }

  #lastTarget: string | null = null;
  #lastController: TerminalStreamController | null = null;

  /** Only once for each change: after its end a terminal is not asked for again and again. */
  #followTarget(terminalId: string | null): void {
    if (terminalId === this.#lastTarget && this.#controller === this.#lastController) return;
    this.#lastTarget = terminalId;
    this.#lastController = this.#controller;
    this.#controller?.setTerminal({ terminalId });
  }

  /** From now on the terminal has the size of this pane. Where it had another, all of it is drawn anew. */
  #takeOver(): void {
    if (this.#isLookingOn && this.#facts?.supportsRestoreModes && this.#controller && this.#measuredSize)
      return this.followAnew();
    this.#sentSize = null;
    this.#renderer?.claimSize();
  }

  #readiness() {
    const { rendererReadyStreamKey } = this.store.getState();
    return {
      isWorkspaceFocused: this.#facts?.isActive ?? false,
      isPaneFocused: this.#facts?.isPaneFocused ?? false,
      isAppActivelyVisible: this.#facts?.isAppActivelyVisible ?? false,
      isClientReady: Boolean(this.#facts?.client),
      isConnected: this.#facts?.isConnected ?? false,
      isRendererReady: rendererReadyStreamKey === this.streamKey,
    };
  }

  #canClaim(): boolean {
    return canRequestFocusClaim(this.#readiness());
  }

  #sendSize({ rows, cols, shouldClaim, forceClaim = false }: TerminalResizeRequest): void {
    const size = { rows, cols };
    const { shouldSend, intent } = resolveTerminalResizeClaim({
      size,
      previousSentSize: this.#sentSize,
      shouldClaim,
      forceClaim,
      supportsTerminalSizeOwnership: this.#facts?.supportsSizeOwnership ?? false,
      readiness: this.#readiness(),
    });
    const { client } = this.#facts ?? {};
    const sent = Boolean(client && shouldSend);
    if (sent) {
      this.#sentSize = size;
      // A host that has another owner for the size answers with a picture in that one's.
      this.#renderer?.adoptSize(size);
      client!.sendTerminalInput(this.#place.terminalId, { type: "resize", ...size, intent });
    }
    const { requestedKey } = this.#focusClaim;
    if (requestedKey && intent === "claim")
      this.#focusClaim = settleFocusClaim(this.#focusClaim, { key: requestedKey, sent });
  }

  /** A terminal takes the keyboard once each time that the person comes to it. */
  #focusOnArrival({ isCompact, takesKeyboard, isActive }: TerminalPaneFacts): void {
    if (isCompact || !takesKeyboard || !isActive) {
      this.#hasAutoFocus = false;
    } else if (!this.#hasAutoFocus) {
      this.#hasAutoFocus = true;
      this.requestFocus();
    }
  }

  /** Null while the host is out of reach. */
  get #line(): TerminalClient | null {
    return this.#facts?.isConnected ? this.#facts.client : null;
  }

  /** What is typed while the host is out of reach is dropped: by the time it is back, the shell has moved on. */
  #send(data: string): void {
    const line = this.#line;
    if (!focusReports.includes(data)) {
      if (!line) return this.#letGo();
      this.#typedAt = Date.now();
    }
    // First the size: what was pasted runs at once.
    if (this.#isLookingOn && this.#canClaim()) this.#takeOver();
    line?.sendTerminalInput(this.#place.terminalId, { type: "input", data });
  }

  /** For when something that was typed is lost: the rest would be a command with a hole in it, and run. */
  #letGo(): void {
    this.#typedAt = 0;
    this.#hasLetGo = true;
    if (this.#facts?.isActive) this.#renderer?.blur(); // Else a phone's keyboard is in use elsewhere.
  }
}
