import { z } from "zod";
import {
  idleChordState,
  matchesKeyboardShortcutContext,
  type ShortcutChordState,
  type ShortcutPlatform,
} from "./resolve-keyboard-shortcut";
import type { KeyboardShortcutBinding, KeyboardShortcutWhen } from "./shortcut-bindings";
import { parseChordString, type ShortcutChordStep, type ShortcutKeyEvent } from "./shortcut-combo";

/** A key that the desktop shell hands to the app although the page in one of its tabs has the focus. */
export interface BrowserShortcutPrefix {
  code: string;
  key?: string;
  shiftedKey?: string;
  codeFallback?: true;
  /** False: not while the page's focus is in a text field. */
  editable?: false;
  control: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
  repeat?: false;
}

export interface BrowserKeyboardPolicy {
  /** What counts now: in the middle of a chord only its next step. */
  prefixes: BrowserShortcutPrefix[];
  /** What begins a shortcut, whatever has been pressed before. */
  menuPrefixes: BrowserShortcutPrefix[];
}

const BrowserShortcutInputSchema = z
  .object({
    browserId: z.string().min(1),
    code: z.string(),
    key: z.string(),
    alt: z.boolean(),
    control: z.boolean(),
    meta: z.boolean(),
    shift: z.boolean(),
    repeat: z.boolean().default(false),
  })
  .transform(({ alt, control, meta, shift, ...rest }) => ({
    ...rest,
    altKey: alt,
    ctrlKey: control,
    metaKey: meta,
    shiftKey: shift,
  }));

/** Reads a key that the shell has handed over. */
export function parseBrowserShortcutInput(value: unknown): (ShortcutKeyEvent & { browserId: string }) | null {
  return BrowserShortcutInputSchema.safeParse(value).data ?? null;
}

/** Without Ctrl, Command or Alt a key is the page's own. */
function toPrefix(step: ShortcutChordStep, { editable }: KeyboardShortcutWhen): BrowserShortcutPrefix | null {
  const { meta, ctrl: control, alt, shift, ...key } = step;
  if (!control && !meta && !alt) return null;
  return { ...key, control, meta, alt, shift, ...(editable === false && { editable }) };
}

/** On a Mac, Command with a bracket goes back and forth in the page. */
function isPageNavigation({ code, control, meta, alt, shift }: BrowserShortcutPrefix, isMac: boolean): boolean {
  return isMac && meta && !control && !alt && !shift && (code === "BracketLeft" || code === "BracketRight");
}

function withoutRepetitions(prefixes: BrowserShortcutPrefix[]): BrowserShortcutPrefix[] {
  return [...new Map(prefixes.map((prefix) => [JSON.stringify(prefix), prefix])).values()];
}

interface PolicyOptions extends ShortcutPlatform {
  bindings: readonly KeyboardShortcutBinding[];
  chordState?: ShortcutChordState;
}

/** Says which keys the shell is to hand to the app while a page has the focus. */
export function buildBrowserKeyboardPolicy({
  bindings,
  chordState = idleChordState,
  isMac,
  isDesktop,
}: PolicyOptions): BrowserKeyboardPolicy {
  const context = { isMac, isDesktop, focusScope: "browser", commandCenterOpen: false } as const;

  function prefixesAt({ candidateIndices, step }: ShortcutChordState): BrowserShortcutPrefix[] {
    const candidates = step > 0 ? candidateIndices.map((index) => bindings[index]) : bindings;
    const prefixes = candidates.flatMap((binding) => {
      if (!binding || !matchesKeyboardShortcutContext(binding.when, context)) return [];
      const steps = binding.parsedChord.map((each) => toPrefix(each, binding.when));
      // A chord that could not be finished must not begin.
      return steps.every((prefix) => prefix && !isPageNavigation(prefix, isMac)) ? (steps[step] ?? []) : [];
    });
    return withoutRepetitions(prefixes);
  }

  const idle = prefixesAt(idleChordState);
  // Elsewhere the shell's menu would close the whole window with it.
  const closing = isMac ? [] : parseChordString("Ctrl+W").flatMap((step) => toPrefix(step, {}) ?? []);
  return {
    prefixes: chordState.step > 0 ? prefixesAt(chordState) : idle,
    menuPrefixes: withoutRepetitions([...idle, ...closing]),
  };
}

/** Whether the shell has to hear of a new policy after a key. */
export function shouldPublishBrowserShortcutPolicy({
  isBrowserInput,
  previousChordState,
  nextChordState,
}: {
  isBrowserInput: boolean;
  previousChordState: ShortcutChordState;
  nextChordState: ShortcutChordState;
}): boolean {
  return isBrowserInput || (previousChordState.step > 0 && nextChordState.step === 0);
}
