import { createStore } from "zustand/vanilla";
import { getChangelogSource } from "@/navigation/product-pages";
import { parseChangelog, type ChangelogRelease } from "./parse-changelog";

export type ChangelogLoadState =
  | { status: "loading" }
  | { status: "ready"; releases: readonly ChangelogRelease[] }
  | { status: "error" };

/** The last document that could be read. The sheet opens with it and asks for a newer one meanwhile. */
let cache: { markdown: string; state: ChangelogLoadState } | null = null;

const loading: ChangelogLoadState = { status: "loading" };
const failed: ChangelogLoadState = { status: "error" };

async function fetchChangelog(signal: AbortSignal): Promise<ChangelogLoadState> {
  const response = await fetch(getChangelogSource(), { signal });
  if (!response.ok) throw new Error(`The change log was answered with ${response.status}.`);
  const markdown = await response.text();
  // Phones have no `throwIfAborted`.
  if (signal.aborted) throw signal.reason;
  if (markdown === cache?.markdown) return cache.state;
  const releases = parseChangelog(markdown);
  if (releases.length === 0) throw new Error("The change log names no release.");
  cache = { markdown, state: { status: "ready", releases } };
  return cache.state;
}

/** Loads the change log for one sheet, one run at a time. */
export function createChangelogLoader() {
  const store = createStore(() => cache?.state ?? loading);
  const show = (state: ChangelogLoadState) => store.setState(state, true);
  let controller = new AbortController();

  const stop = () => controller.abort();
  function start(): void {
    stop();
    const { signal } = (controller = new AbortController());
    show(cache?.state ?? loading);
    fetchChangelog(signal).then(show, () => {
      if (!signal.aborted) show(cache?.state ?? failed);
    });
  }
  const reload = () => {
    cache = null;
    start();
  };
  return { store, start, stop, reload };
}
