import {
  DEFAULT_BINDINGS,
  type KeyboardFocusScope,
  type KeyboardShortcutBinding,
  type KeyboardShortcutWhen,
  type ShortcutActionId,
  type ShortcutBindingPayload,
} from "./shortcut-bindings";
import { getPressedDigit, isModifierKeyCode, type ShortcutChordStep, type ShortcutKeyEvent } from "./shortcut-combo";

export interface ShortcutPlatform {
  isMac: boolean;
  /** In the desktop window, not in a browser. */
  isDesktop: boolean;
}

/** Read only for keys that could be a shortcut, so a getter saves the work for all others. */
export interface KeyboardShortcutContext extends ShortcutPlatform {
  focusScope: KeyboardFocusScope;
  commandCenterOpen: boolean;
}

/** How far a shortcut of several steps has come. */
export interface ShortcutChordState {
  /** Places in the list of bindings. */
  candidateIndices: readonly number[];
  /** How many steps are done. */
  step: number;
  timeoutId: ReturnType<typeof setTimeout> | null;
}

type PayloadOf<Payload> = Payload extends { type: "index" } ? { index: number } : Omit<Payload, "type">;
export type KeyboardShortcutPayload = PayloadOf<ShortcutBindingPayload>;

export interface KeyboardShortcutMatch {
  action: ShortcutActionId;
  payload: KeyboardShortcutPayload | null;
  /** What to do with the event once the action has been carried out. */
  preventDefault: boolean;
  stopPropagation: boolean;
}

export interface KeyboardShortcutResolution {
  match: KeyboardShortcutMatch | null;
  nextChordState: ShortcutChordState;
  /** The key was a step on the way. */
  preventDefault: boolean;
}

/** How long a begun chord waits for its next step. */
export const CHORD_TIMEOUT_MS = 1500;

export const idleChordState: ShortcutChordState = { candidateIndices: [], step: 0, timeoutId: null };
/** One for all: most keys are typed text. */
const nothing: KeyboardShortcutResolution = { match: null, nextChordState: idleChordState, preventDefault: false };

/**
 * The characters by which a key is recognised. A key that writes any other character is recognised by its place on the
 * keyboard: in another alphabet, where Option has changed the character, and for the French "$" where an American
 * keyboard has "]". "+", "-" and "=" are here for zooming.
 */
const ownCharacters = "abcdefghijklmnopqrstuvwxyz[]{}\\|.,`?/;-=+";
const saysItself = (key: string) => (key.length === 1 ? ownCharacters.includes(key) : key !== "dead");

function matchesDigit(step: ShortcutChordStep, event: ShortcutKeyEvent): boolean {
  // On Windows these write a character by its number.
  if (event.altKey && !event.ctrlKey && !event.metaKey && event.code.startsWith("Numpad")) return false;
  const digit = getPressedDigit(event);
  return step.code === "Digit" ? digit !== null && digit !== "0" : step.code === `Digit${digit}`;
}

function matchesStep(step: ShortcutChordStep, event: ShortcutKeyEvent): boolean {
  if (step.meta !== event.metaKey || step.ctrl !== event.ctrlKey) return false;
  if (step.alt !== event.altKey || step.shift !== event.shiftKey) return false;
  if (step.repeat === false && event.repeat) return false;
  if (step.code.startsWith("Digit")) return matchesDigit(step, event);
  if (step.key === undefined) return step.code === event.code;
  const key = event.key.toLowerCase();
  if (key === step.key || (step.shift && key === step.shiftedKey)) return true;
  if (step.code !== event.code) return false;
  // Some systems give Tab this name while Shift is held.
  if (key === "unidentified") return true;
  return (step.codeFallback || step.code.startsWith("Key")) && !saysItself(key);
}

export function matchesPlatform({ mac, desktop }: KeyboardShortcutWhen, { isMac, isDesktop }: ShortcutPlatform) {
  return (mac ?? isMac) === isMac && (desktop ?? isDesktop) === isDesktop;
}

export function matchesKeyboardShortcutContext(when: KeyboardShortcutWhen, context: KeyboardShortcutContext): boolean {
  if (!matchesPlatform(when, context)) return false;
  if (when.commandCenter === false && context.commandCenterOpen) return false;
  const { focusScope } = context;
  if (when.editable === false && (focusScope === "message-input" || focusScope === "editable")) return false;
  if (when.terminal === false && focusScope === "terminal") return false;
  return when.focusScope?.includes(focusScope) ?? true;
}

/**
 * Where text can be typed, a key that writes a character is no shortcut, whatever the person has chosen. On a Mac, Option
 * is often the only way to one: a German keyboard has "[" on Option and 5.
 */
function isWriting({ key, altKey, ctrlKey, metaKey }: ShortcutKeyEvent, context: KeyboardShortcutContext): boolean {
  if (ctrlKey || metaKey || context.focusScope === "other") return false;
  return altKey ? context.isMac && /^[!-~]$/.test(key) : key.length === 1;
}

function resolvePayload(
  payload: ShortcutBindingPayload | undefined,
  event: ShortcutKeyEvent,
): KeyboardShortcutPayload | null {
  if (payload?.type === "delta") return { delta: payload.delta };
  if (payload?.type === "message-input") return { kind: payload.kind };
  const index = payload ? Number(getPressedDigit(event)) : 0;
  return index ? { index } : null;
}

interface ResolveOptions {
  event: ShortcutKeyEvent;
  context: KeyboardShortcutContext;
  /** What the last call gave back; `idleChordState` at first. */
  chordState: ShortcutChordState;
  /** Called when the next step does not come: start again from `idleChordState`. */
  onChordReset: () => void;
  bindings?: readonly KeyboardShortcutBinding[];
}

/** Says what a pressed key means. The caller keeps `nextChordState`, and clears its timer when it stops listening. */
export function resolveKeyboardShortcut({
  event,
  context,
  chordState,
  onChordReset,
  bindings = DEFAULT_BINDINGS,
}: ResolveOptions): KeyboardShortcutResolution {
  const { candidateIndices, step, timeoutId } = chordState;
  const isPending = step > 0;
  if (isModifierKeyCode(event.code)) return isPending ? { ...nothing, nextChordState: chordState } : nothing;
  if (timeoutId !== null) clearTimeout(timeoutId);

  let complete: KeyboardShortcutBinding | undefined;
  let begun: number[] | undefined;
  const count = isPending ? candidateIndices.length : bindings.length;
  for (let at = 0; at < count; at++) {
    const index = isPending ? candidateIndices[at]! : at;
    const binding = bindings[index];
    const expected = binding?.parsedChord[step];
    if (!binding || !expected || !matchesStep(expected, event)) continue;
    if (!matchesKeyboardShortcutContext(binding.when, context)) continue;
    if (!isPending && isWriting(event, context)) continue;
    if (step + 1 < binding.parsedChord.length) (begun ??= []).push(index);
    else complete ??= binding;
  }

  // The first key of a chord wins over a shortcut that is this key alone, or the chord could never be begun. From the
  // second key on, the shortest chord wins.
  if (begun && !(isPending && complete)) {
    const timer = setTimeout(onChordReset, CHORD_TIMEOUT_MS);
    const nextChordState = { candidateIndices: begun, step: step + 1, timeoutId: timer };
    return { match: null, nextChordState, preventDefault: true };
  }
  if (!complete) return nothing;
  const { action, payload, preventDefault = true, stopPropagation = true } = complete;
  return { ...nothing, match: { action, payload: resolvePayload(payload, event), preventDefault, stopPropagation } };
}
