/*
 * Defines the record kept for a browser tab and the pure functions that create, patch, remove,
 * store and read back such records. An index maps browser ids to records and is replaced, not
 * mutated, so callers can tell by identity whether something changed. Addresses and viewports are
 * normalized on creation and on each patch. Stored data passes through the zod schemas before it
 * becomes an index.
 */
import { z } from "zod";
import { isRecord } from "@/base/is-record";
import { ownEntry } from "@/base/own-entry";
import { normalizeBrowserUrl } from "./browser-url";

/**
 * Zero and negative sides fail here, so a stored record that has one is dropped.
 */
const side = z.number().positive();
const BrowserViewportSchema = z.discriminatedUnion("mode", [
  z.strictObject({ mode: z.literal("responsive") }),
  z.strictObject({ mode: z.literal("fixed"), width: side, height: side }),
]);
/** The size at which a page is laid out: that of its pane, or one of its own in px. */
export type BrowserViewport = z.infer<typeof BrowserViewportSchema>;

export const RESPONSIVE_BROWSER_VIEWPORT: BrowserViewport = { mode: "responsive" };

/**
 * Strict, so an unknown field fails the whole record; a missing viewport does not, as it falls
 * back to responsive.
 */
const BrowserRecordSchema = z.strictObject({
  browserId: z.string(),
  url: z.string(),
  title: z.string(),
  isLoading: z.boolean(),
  canGoBack: z.boolean(),
  canGoForward: z.boolean(),
  faviconUrl: z.string().nullable(),
  lastError: z.string().nullable(),
  viewport: BrowserViewportSchema.default(RESPONSIVE_BROWSER_VIEWPORT),
  createdAt: z.number(),
});
/** What the app knows of the page in a browser tab. */
export type BrowserRecord = z.infer<typeof BrowserRecordSchema>;
export type BrowserPatch = Partial<Omit<BrowserRecord, "browserId" | "createdAt">>;

export interface BrowserIndex {
  browsersById: Readonly<Record<string, BrowserRecord>>;
}

/**
 * Rounds to whole pixels with a floor of one: 389.6 becomes 390, and 0.3 becomes 1 where rounding
 * alone would give 0.
 */
const toPixels = (length: number) => Math.max(1, Math.round(length));

export function createFixedBrowserViewport(width: number, height: number): BrowserViewport {
  return { mode: "fixed", width: toPixels(width), height: toPixels(height) };
}

/**
 * An invalid size does not keep the former viewport: it falls back to responsive.
 */
function normalizeBrowserViewport(value: unknown): BrowserViewport {
  const { data } = BrowserViewportSchema.safeParse(value);
  return data?.mode === "fixed" ? createFixedBrowserViewport(data.width, data.height) : RESPONSIVE_BROWSER_VIEWPORT;
}

export function createBrowserRecord(browserId: string, initialUrl: string | undefined, now: number): BrowserRecord {
  return {
    browserId,
    url: normalizeBrowserUrl(initialUrl),
    title: "",
    isLoading: false,
    canGoBack: false,
    canGoForward: false,
    faviconUrl: null,
    lastError: null,
    viewport: RESPONSIVE_BROWSER_VIEWPORT,
    createdAt: now,
  };
}

/**
 * The viewport is compared by content, because normalizing a fixed one makes a new object even at
 * the same size.
 */
function isSameRecord(one: BrowserRecord, other: BrowserRecord): boolean {
  const { viewport, ...fields } = one;
  const hasSameFields = Object.entries(fields).every(([name, value]) => other[name as keyof typeof fields] === value);
  return hasSameFields && JSON.stringify(viewport) === JSON.stringify(other.viewport);
}

/** Gives the very same index when nothing changes. */
export function applyBrowserPatch(index: BrowserIndex, browserId: string, patch: BrowserPatch): BrowserIndex {
  const id = browserId.trim();
  // Reads own entries, so an id such as "constructor" does not find what objects inherit.
  const record = ownEntry(index.browsersById, id);
  if (!record) return index;
  const viewport = patch.viewport ? normalizeBrowserViewport(patch.viewport) : record.viewport;
  // The normalized viewport and address come after the patch, so they replace its raw values.
  const next = { ...record, ...patch, viewport, url: normalizeBrowserUrl(patch.url ?? record.url) };
  return isSameRecord(record, next) ? index : { browsersById: { ...index.browsersById, [id]: next } };
}

export function removeBrowserFromIndex(index: BrowserIndex, browserId: string): BrowserIndex {
  const { [browserId.trim()]: removed, ...browsersById } = index.browsersById;
  // An inherited name also destructures to a value, hence the own-key test.
  return removed && Object.hasOwn(index.browsersById, browserId.trim()) ? { browsersById } : index;
}

/** After a restart no page is loading, and none has failed yet. */
export function sanitizeBrowsersForPersist({ browsersById }: BrowserIndex): BrowserIndex {
  const entries = Object.entries(browsersById);
  return {
    browsersById: Object.fromEntries(
      entries.map(([id, record]) => [id, { ...record, isLoading: false, lastError: null }]),
    ),
  };
}

/** A damaged record is left out, and the others stay. */
export function readStoredBrowsers(stored: unknown): Partial<BrowserIndex> {
  if (!isRecord(stored) || !isRecord(stored["browsersById"])) return {};
  const records = Object.entries(stored["browsersById"]).flatMap(([id, value]) => {
    const record = BrowserRecordSchema.safeParse(value).data;
    return record ? [[id, record] as const] : [];
  });
  return { browsersById: Object.fromEntries(records) };
}
