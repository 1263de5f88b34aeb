/*
 * Holds the English texts of the session history and of importing a session. The import group
 * starts from the part of it in early, so that the shared title is written once and can be had
 * before this catalog.
 */
import { early } from "./early";

/**
 * Merging catalogs by spreading replaces a top-level group whole. Without the spread of
 * early.importSession, this importSession would drop chooseHostTitle. Keys written after it win
 * over early's.
 */
export default {
  sessions: {
    title: "History",
    empty: "No sessions yet",
    noMatches: "No sessions match",
    tooManyMatches: "Too many matches — narrow your search",
    hostLoadFailed: "{{host}}: Could not load history",
    searchPlaceholder: "Search history",
    actions: { loadMore: "Load more", clearSearch: "Clear search" },
  },
  importSession: {
    ...early.importSession,
    title: "Import session",
    searchPlaceholder: "Search sessions...",
    scope: { host: "Sessions on {{host}}", workspace: "This workspace" },
    filters: { all: "All" },
    status: {
      connectHost: "Connect to a host to import sessions",
      updateHost: "Update the host to import sessions.",
      noProviders: "No importable providers are enabled.",
      loading: "Loading recent sessions...",
      failedProvider: "Could not load {{provider}} sessions",
      failedImport: "Could not import selected session.",
      projectNotOpened: "The session is imported, but its folder could not be opened: {{reason}}",
    },
    actions: { refresh: "Refresh sessions", showAll: "Show all", loadMore: "Load more" },
    preview: { untitledSession: "Untitled session", noPrompt: "No prompt preview" },
    empty: {
      noRecent: "No recent sessions to import.",
      noMatches: "No sessions match your search.",
      alreadyImported: "All recent sessions are already imported.",
      noProviderSessions: "No {{provider}} sessions found.",
    },
    row: { importing: "Importing..." },
  },
} as const;
