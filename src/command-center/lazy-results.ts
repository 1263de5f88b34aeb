import { useEffect, useState } from "react";
import { lazySheet } from "@/ui/sheets/lazy-sheet";

/** By then the first screen is there, and the page has little to do. */
const REST_MS = 2000;

const { Sheet, useAhead } = lazySheet(() => import("./command-center-results"));

/** What is found and how it is drawn: not needed for the app's first screen. */
export const LazyResults = Sheet;

/** Fetches it before anybody asks for it. */
export function useResultsAhead(): void {
  const [hasRested, setRested] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setRested(true), REST_MS);
    return () => clearTimeout(timer);
  }, []);
  useAhead(hasRested);
}
