/*
 * Turns whatever was stored on the device into a complete set of typed settings. A table holds one
 * reader for each setting, and both the settings type and the defaults are derived from that
 * table. parseStoredSettings first translates older fields into the newer ones, then sends the
 * result through the readers, and finally lays the outcome over the stored fields so that unknown
 * ones survive. It also says whether the result should be written back, while normalizeAppSettings
 * gives the settings alone.
 */
import { isRecord } from "@/base/is-record";
import { isNative } from "@/device/platform";
import { APP_LANGUAGES } from "@/i18n/languages";
import { FONT_SIZE } from "@/ui/theme/scales";
import { isSyntaxThemeId, type SyntaxThemeId } from "@/ui/theme/syntax-colors";
import { PLUGIN_THEME_PREFERENCE, THEME_OPTIONS, type ThemeOption } from "@/ui/theme/theme-options";
import { parseClampedFontSize, sanitizeFontFamily, type Bounds } from "./setting-values";
import {
  DEFAULT_SIDEBAR_CHECKS_DISPLAY,
  isChecksHiddenByLegacyRowItem,
  parseSidebarChecksDisplay,
  parseSidebarRowItems,
} from "./sidebar-row-items";

export type ThemePreference = ThemeOption["name"] | typeof PLUGIN_THEME_PREFERENCE;

export const DEFAULT_THEME_PREFERENCE = "auto";

export const DEFAULT_TERMINAL_SCROLLBACK_LINES = 10_000;
export const MIN_TERMINAL_SCROLLBACK_LINES = 0;
export const MAX_TERMINAL_SCROLLBACK_LINES = 1_000_000;

/**
 * Takes the platform as an argument, so the value for either kind can be had wherever the code
 * runs.
 */
export function defaultUiBaseFontSize(native: boolean): number {
  return native ? 15 : FONT_SIZE.base;
}
export const DEFAULT_UI_BASE_FONT_SIZE = defaultUiBaseFontSize(isNative);
export const MIN_UI_BASE_FONT_SIZE = 10;
export const MAX_UI_BASE_FONT_SIZE = 21;

export function defaultContentFontSize(native: boolean): number {
  return native ? 16 : FONT_SIZE.content;
}
export const DEFAULT_CONTENT_FONT_SIZE = defaultContentFontSize(isNative);
export const MIN_CONTENT_FONT_SIZE = 10;
export const MAX_CONTENT_FONT_SIZE = 21;

export const DEFAULT_CODE_FONT_SIZE = 12;
export const MIN_CODE_FONT_SIZE = 9;
export const MAX_CODE_FONT_SIZE = 22;

const uiBaseFontSizes: Bounds = { min: MIN_UI_BASE_FONT_SIZE, max: MAX_UI_BASE_FONT_SIZE };

/**
 * Null means that there was no number to read, and the caller then picks the default. Numbers
 * outside the bounds are clamped instead: -5 gives 0.
 */
export function parseTerminalScrollbackLines(value: unknown): number | null {
  return parseClampedFontSize(value, { min: MIN_TERMINAL_SCROLLBACK_LINES, max: MAX_TERMINAL_SCROLLBACK_LINES });
}

export interface SidebarNavItem {
  key: string;
  visible: boolean;
}

/**
 * Takes the list whole or not at all: one item without a string key or a boolean "visible" empties
 * it. Good items are copied with these two fields only, and duplicates and order stay as they are.
 */
function parseSidebarNavItems(value: unknown): SidebarNavItem[] {
  if (!Array.isArray(value)) return [];
  const items = value.flatMap((item: unknown) =>
    isRecord(item) && typeof item.key === "string" && typeof item.visible === "boolean"
      ? [{ key: item.key, visible: item.visible }]
      : [],
  );
  // A bad item became nothing in the flatMap, so a shorter list shows that there was one.
  return items.length === value.length ? items : [];
}

/** What opens beside the focused pane instead of in it. */
export const DEFAULT_OPEN_IN_SIDE_PANE_PREFERENCES = {
  explorerFiles: false,
  diffs: false,
  chatFiles: false,
  diffFiles: false,
  subagents: false,
};

export type OpenInSidePanePreferences = typeof DEFAULT_OPEN_IN_SIDE_PANE_PREFERENCES;

/**
 * The four fields checked here stand or fall together with the whole group: { diffs: "yes",
 * chatFiles: true } gives the defaults, so chatFiles is off as well.
 */
function parseOpenInSidePane(value: unknown): OpenInSidePanePreferences {
  if (!isRecord(value)) return DEFAULT_OPEN_IN_SIDE_PANE_PREFERENCES;
  const { diffs, explorerChanges, changesLinks, pullRequests } = value;
  // Null counts as unreadable, since only undefined stands for a missing choice. The value of
  // pullRequests isn't used here, but parseStoredSettings takes the open location from it.
  const readable = [diffs, explorerChanges, changesLinks, pullRequests].every(
    (choice) => choice === undefined || typeof choice === "boolean",
  );
  if (!readable) return DEFAULT_OPEN_IN_SIDE_PANE_PREFERENCES;
  return {
    explorerFiles: value.explorerFiles === true,
    // The newest of its three names counts.
    diffs: (diffs ?? explorerChanges ?? changesLinks) === true,
    chatFiles: value.chatFiles === true,
    diffFiles: value.diffFiles === true,
    subagents: value.subagents === true,
  };
}

const OPEN_LOCATIONS = ["main", "side", "explorer"] as const;

/**
 * Makes a reader that accepts real booleans only, so "true" or 1 gives the fallback.
 */
function flag(fallback: boolean) {
  return (value: unknown) => (typeof value === "boolean" ? value : fallback);
}

/**
 * NoInfer keeps the fallback from widening Choice, so a fallback that isn't among the choices is a
 * type error.
 */
function oneOf<const Choice extends string>(choices: readonly Choice[], fallback: NoInfer<Choice>) {
  return (value: unknown) => choices.find((choice) => choice === value) ?? fallback;
}

/**
 * The fallback is for values that are no number. With the bounds of the code font, 40 gives 22 and
 * not the default 12.
 */
function fontSize(bounds: Bounds, fallback: number) {
  return (value: unknown) => parseClampedFontSize(value, bounds) ?? fallback;
}

/** Each setting makes the best of whatever is stored, so that one bad value costs no other. */
const readers = {
  theme: oneOf<ThemePreference>(
    [...THEME_OPTIONS.map(({ name }) => name), PLUGIN_THEME_PREFERENCE],
    DEFAULT_THEME_PREFERENCE,
  ),
  pluginThemeId: (value: unknown) => (typeof value === "string" ? value : null),
  language: oneOf(APP_LANGUAGES, "system"),
  /** What a message does that is sent while the agent is working. */
  sendBehavior: oneOf(["interrupt", "steer", "queue"], "steer"),
  serviceUrlBehavior: oneOf(["ask", "in-app", "external"], "ask"),
  // Zero is a valid choice here and must not be taken for a missing value, which is why this is ??
  // and not ||.
  terminalScrollbackLines: (value: unknown) => parseTerminalScrollbackLines(value) ?? DEFAULT_TERMINAL_SCROLLBACK_LINES,
  useLegacyTerminalRenderer: flag(false),
  /** Empty for the system's own font, as is the next one. */
  uiFontFamily: (value: unknown) => sanitizeFontFamily(value) ?? "",
  monoFontFamily: (value: unknown) => sanitizeFontFamily(value) ?? "",
  uiBaseFontSize: fontSize(uiBaseFontSizes, DEFAULT_UI_BASE_FONT_SIZE),
  contentFontSize: fontSize({ min: MIN_CONTENT_FONT_SIZE, max: MAX_CONTENT_FONT_SIZE }, DEFAULT_CONTENT_FONT_SIZE),
  codeFontSize: fontSize({ min: MIN_CODE_FONT_SIZE, max: MAX_CODE_FONT_SIZE }, DEFAULT_CODE_FONT_SIZE),
  // The id is checked against the known themes, since it may be any string: "constructor" gives
  // "one".
  syntaxTheme: (value: unknown): SyntaxThemeId => (typeof value === "string" && isSyntaxThemeId(value) ? value : "one"),
  workspaceTitleSource: oneOf(["title", "branch"], "title"),
  sidebarWorkspaceTrailing: oneOf(["diff", "timestamp", "none"], "diff"),
  sidebarRowItems: parseSidebarRowItems,
  sidebarChecksDisplay: (value: unknown) => parseSidebarChecksDisplay(value) ?? DEFAULT_SIDEBAR_CHECKS_DISPLAY,
  sidebarNavItems: parseSidebarNavItems,
  autoExpandReasoning: flag(false),
  toolCallDetailLevel: oneOf(["overview", "detailed"], "detailed"),
  chatOutlineEnabled: flag(true),
  vimKeybindings: flag(false),
  openInSidePane: parseOpenInSidePane,
  pullRequestOpenLocation: oneOf(OPEN_LOCATIONS, "explorer"),
};

/** The person's preferences on this device. */
export type ClientSettings = { [Key in keyof typeof readers]: ReturnType<(typeof readers)[Key]> };

/**
 * Walks the readers and not the record, so each setting gets a value and unknown keys fall away. A
 * missing key reaches its reader as undefined and comes out as the default. The cast is needed
 * because Object.fromEntries loses which key has which type.
 */
function readSettings(value: Record<string, unknown>): ClientSettings {
  const entries = Object.entries(readers).map(([key, read]) => [key, read(value[key])]);
  return Object.fromEntries(entries) as ClientSettings;
}

/**
 * Runs while the module loads, so it has to stay below the readers and all that they use.
 */
export const DEFAULT_CLIENT_SETTINGS = readSettings({});

/** Read from older records, and no settings any more. The first two are the desktop shell's now. */
const FORMER_SETTINGS = ["manageBuiltInDaemon", "releaseChannel", "compactToolCalls", "uiFontSize"];

export interface StoredSettings {
  settings: ClientSettings;
  /** All that was stored, with what older and newer versions keep there. */
  record: Record<string, unknown>;
  /** Whether something was worked out here that must not change any more. */
  needsWrite: boolean;
}

/** Reads a stored record, taking from its older fields what the newer ones lack. Unknown fields are kept. */
export function parseStoredSettings(value: unknown): StoredSettings {
  // The result is a copy at the top level only; the groups within are shared with the defaults. An
  // empty record takes the longer way below, where the message text gets the interface size.
  if (!isRecord(value)) return { settings: { ...DEFAULT_CLIENT_SETTINGS }, record: {}, needsWrite: false };
  // Former fields are left out so that they don't reach the settings again through the spreads
  // below. Where they are still needed, they are read from value.
  const current = Object.fromEntries(Object.entries(value).filter(([key]) => !FORMER_SETTINGS.includes(key)));
  const { contentFontSize, toolCallDetailLevel, sidebarChecksDisplay } = current;
  const rowItems = isRecord(current.sidebarRowItems) ? current.sidebarRowItems : {};
  const sidePane = isRecord(current.openInSidePane) ? current.openInSidePane : {};

  // The older size had bounds of its own, so it is clamped to those before it is converted.
  const olderFontSize = parseClampedFontSize(value.uiFontSize, { min: 11, max: 24 });
  // The older size counts only where the newer one can't be read: 12 beside an older 20 stays 12.
  const takesOlderFontSize =
    olderFontSize !== null && parseClampedFontSize(current.uiBaseFontSize, uiBaseFontSizes) === null;
  // An older 16 becomes exactly the base size, and others scale with it. The reader then clamps
  // the result to today's bounds.
  const uiBaseFontSize = readers.uiBaseFontSize(
    takesOlderFontSize ? Math.round((FONT_SIZE.base * olderFontSize) / 16) : current.uiBaseFontSize,
  );
  // The flag is asked only where no level is stored. Even an unreadable level shuts it out, and
  // the reader then makes "detailed" of that level.
  const summarizesToolCalls =
    toolCallDetailLevel === undefined ? value.compactToolCalls === true : toolCallDetailLevel === "concise";
  // A display that is stored, readable or not, comes before the older row item.
  const hidesChecks = sidebarChecksDisplay === undefined && isChecksHiddenByLegacyRowItem(rowItems);
  // Built anew for each record because its fallback depends on the record: with pullRequests true,
  // a missing or unreadable location becomes "side".
  const openLocation = oneOf(OPEN_LOCATIONS, sidePane.pullRequests === true ? "side" : "explorer");

  // The worked-out fields must follow the spread, or the stored values would replace them.
  const settings = readSettings({
    ...current,
    uiBaseFontSize,
    contentFontSize: contentFontSize === undefined ? uiBaseFontSize : contentFontSize,
    toolCallDetailLevel: summarizesToolCalls ? "overview" : toolCallDetailLevel,
    sidebarChecksDisplay: hidesChecks ? "none" : sidebarChecksDisplay,
    pullRequestOpenLocation: openLocation(current.pullRequestOpenLocation),
  });
  // Stored fields come first, so that the parsed ones win and only unknown ones show through. Row
  // items are merged once more because their reader drops unknown names. A write is asked for when
  // a font size was derived: were the message size left unstored, it would follow the next change
  // of the interface size.
  return {
    settings: { ...current, ...settings, sidebarRowItems: { ...rowItems, ...settings.sidebarRowItems } },
    record: value,
    needsWrite: contentFontSize === undefined || takesOlderFontSize,
  };
}

/** Makes complete settings of anything; settings that are complete come out equal. */
export function normalizeAppSettings(value: unknown): ClientSettings {
  return parseStoredSettings(value).settings;
}
