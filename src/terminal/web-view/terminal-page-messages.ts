/*
 * Sets the vocabulary between the app and the page of a terminal. What the app says is described
 * by types alone and becomes a script that calls a function of the page. What the page says
 * arrives as text, so it is checked against schemas at run time, and its type is derived from
 * them. Two predicates over stream keys and counters decide whether a message still matters and
 * whether a mount has gone unanswered; they hold no state of their own.
 */
import { z } from "zod";
import type { TerminalState } from "@/protocol/terminal-records";
import { RawFileLocationSchema } from "@/session/workspace-tabs/workspace-file-location";
import type { TerminalKeyModifiers } from "../input/terminal-keys";
import type { TerminalFileTarget } from "../links/terminal-file-links";
import type { TerminalTheme } from "../renderer/terminal-theme";
import type { TerminalSize } from "../size/terminal-size";

/** What the page of a terminal is told. Every message names the stream that it is about. */
export type TerminalAppMessage = { streamKey: string } & (
  | {
      /**
       * Carries all the settings at once, since the page builds a new terminal from them. The set
       * messages below change them one by one afterwards.
       */
      type: "mount";
      initialSnapshot: TerminalState | null;
      scrollbackLines: number;
      theme: TerminalTheme;
      fontFamily: string | undefined;
      fontSize: number;
      pendingModifiers: TerminalKeyModifiers;
      swipeGesturesEnabled: boolean;
    }
  | { type: "unmount" | "clear" | "clearFind" | "followOutput" | "takeSelection" }
  | { type: "writeOutput" | "restoreOutput" | "paste"; text: string }
  | { type: "renderSnapshot"; state: TerminalState | null }
  | { type: "adoptSize"; size: TerminalSize }
  | { type: "resize"; forceClaim: boolean; shouldClaim?: false }
  | { type: "focus"; forceRefocus?: true }
  | { type: "setTheme"; theme: TerminalTheme }
  | { type: "setScrollback"; lines: number }
  | { type: "setFont"; fontFamily: string | undefined; fontSize: number }
  | { type: "setPendingModifiers"; pendingModifiers: TerminalKeyModifiers }
  | { type: "setSwipeGesturesEnabled"; enabled: boolean }
  | { type: "find"; query: string; direction: "next" | "previous" | undefined }
  | { type: "findWidgetSize"; size: { width: number; height: number } }
  | { type: "resolveLocalFileLinkResponse"; requestId: string; target: TerminalFileTarget | null }
);

const streamKey = z.string();
/**
 * Type stays a literal such as "input" and does not widen to string; the union below needs that to
 * pick a schema by its type field.
 */
function message<Type extends string, Shape extends z.core.$ZodShape>(type: Type, shape: Shape) {
  return z.object({ type: z.literal(type), streamKey, ...shape });
}
const flag = z.boolean();
/**
 * Whole numbers from 0: 80 passes, -1 and 80.5 do not. A resultIndex is declared without this
 * limit and may be negative.
 */
const count = z.int().min(0);

/** What the page tells. */
const pageMessage = z.discriminatedUnion("type", [
  z.object({ type: z.literal("bridgeReady") }),
  message("rendererReady", { isReady: flag }),
  message("input", { data: z.string() }),
  message("resize", { rows: count, cols: count, shouldClaim: flag.optional(), forceClaim: flag.optional() }),
  message("terminalKey", { key: z.string(), ctrl: flag, shift: flag, alt: flag, meta: flag }),
  message("pendingModifiersConsumed", {}),
  message("inputModeChange", { state: z.object({ bracketedPaste: flag, applicationCursorKeys: flag }) }),
  message("focus", {}),
  message("selectionChange", { hasSelection: flag }),
  message("selectionTaken", { text: z.string() }),
  message("fellBehind", {}),
  message("openExternalUrl", { url: z.string() }),
  message("swipeLeft", {}),
  message("swipeRight", {}),
  message("findRequest", {}),
  message("findResult", {
    result: z.object({
      resultIndex: z.int(),
      resultCount: count,
      limited: flag,
      placement: z.enum(["top", "bottom"]),
    }),
  }),
  message("resolveLocalFileLink", { requestId: z.string(), source: z.object({ text: z.string() }) }),
  message("openLocalFileLink", { target: RawFileLocationSchema, disposition: z.string() }),
]);
/**
 * Derived from the schemas, so a message added there must also find its place in the code that
 * switches over this type.
 */
export type TerminalPageMessage = z.infer<typeof pageMessage>;

/** Null for anything that the page does not say. */
export function parseTerminalPageMessage(text: string): TerminalPageMessage | null {
  try {
    // JSON.parse throws on broken text, while safeParse reports a wrong shape by leaving data
    // undefined. Both end as null, so callers need no try of their own.
    return pageMessage.safeParse(JSON.parse(text)).data ?? null;
  } catch {
    return null;
  }
}

/** Messages of a terminal that the page no longer shows, or not yet, may still be on their way. */
export function shouldHandleTerminalBridgeMessage(
  { streamKey: key }: { streamKey: string },
  { desiredStreamKey, mountedStreamKey }: { desiredStreamKey: string; mountedStreamKey: string | null },
): boolean {
  // While "a" is wanted and nothing is mounted, a late message from "a" is refused, because the
  // second comparison is with null.
  return key === desiredStreamKey && key === mountedStreamKey;
}

/** The page was asked for a terminal in vain, and nothing has happened since that would explain it. */
export function shouldResetForMissingRendererReady({
  expectedReadyVersion,
  currentReadyVersion,
  expectedStreamKey,
  mountRequestedStreamKey,
  rendererReadyStreamKey,
}: {
  /**
   * The count of ready reports when the mount was sent; currentReadyVersion is the count when the
   * wait is over.
   */
  expectedReadyVersion: number;
  currentReadyVersion: number;
  expectedStreamKey: string;
  /**
   * Null once the page has begun to load again or was given up, which makes the answer false:
   * another wait has taken over.
   */
  mountRequestedStreamKey: string | null;
  rendererReadyStreamKey: string | null;
}): boolean {
  // With counts 2 and 2, "a" expected and mounted, and null ready, the answer is true. A count of
  // 3, or a mount of "b" since then, makes it false.
  return (
    expectedReadyVersion === currentReadyVersion &&
    expectedStreamKey === mountRequestedStreamKey &&
    rendererReadyStreamKey !== expectedStreamKey
  );
}

const [receive, blur] = ["window.__RUVAK_TERMINAL_WEBVIEW_RECEIVE__", "window.__RUVAK_TERMINAL_WEBVIEW_BLUR__"];

/**
 * The message goes into the script as a JSON literal. The added backslash does not alter it, as an
 * escaped slash in a string reads as a plain slash.
 */
export function buildTerminalMessageScript(appMessage: TerminalAppMessage): string {
  // Output may hold what would end a script.
  const text = JSON.stringify(appMessage).replace(/<(?=\/script)/gi, "<\\");
  // A page that has not defined the function yet skips the call without an error. The closing true
  // gives the script a simple value in place of the result of the call.
  return `${receive} && ${receive}(${text}); true;`;
}

/**
 * Names no stream: it takes the focus from whichever terminal the page has at that moment.
 */
export const terminalBlurScript = `${blur} && ${blur}(); true;`;
