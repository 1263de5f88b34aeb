/*
 * Loads the change log, parses it and serves the releases from one cached query that runs only
 * while the sheet is visible.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { getChangelogSource } from "@/navigation/product-pages";
import { parseChangelog } from "./parse-changelog";

const queryKey = ["changelog"];

async function fetchReleases(signal: AbortSignal) {
  const response = await fetch(getChangelogSource(), { signal });
  if (!response.ok) throw new Error(`The change log was answered with ${response.status}.`);
  const releases = parseChangelog(await response.text());
  // An answer without a release heading counts as a failure, so it can't replace notes that were
  // loaded before.
  if (releases.length === 0) throw new Error("The change log names no release.");
  return releases;
}

/** Looks for news each time the sheet opens. Meanwhile, and where that fails, the last notes stay. */
export function useChangelog(visible: boolean) {
  const queries = useQueryClient();
  const { data, isError } = useQuery({
    queryKey,
    queryFn: ({ signal }) => fetchReleases(signal),
    enabled: visible,
    staleTime: 0,
    gcTime: Infinity,
    retry: false,
  });
  useEffect(() => {
    // Closing or unmounting aborts a request under way.
    if (visible) return () => void queries.cancelQueries({ queryKey });
  }, [queries, visible]);
  // A reset drops the cached releases before it fetches again, unlike reopening, which keeps them
  // meanwhile.
  return { releases: data, isError, reload: () => void queries.resetQueries({ queryKey }) };
}
