import { normalizeVersionForComparison } from "@/base/version-text";

/** The product's own pages, which open outside the app. */
export const WEB_SITE_URL = "https://ruvak.app";
const repository = "https://github.com/ruvak/ruvak";
export const SOURCE_URL = repository;

export const CHANGELOG_URL = `${WEB_SITE_URL}/changelog`;
export const DOCS_URL = `${WEB_SITE_URL}/docs`;
export const SECURITY_DOCS_URL = `${DOCS_URL}/security`;
export const CONFIGURATION_DOCS_URL = `${DOCS_URL}/configuration`;
export const COMMAND_LINE_DOCS_URL = `${DOCS_URL}/command-line`;
export const SKILLS_DOCS_URL = `${DOCS_URL}/skills`;
export const METADATA_DOCS_URL = `${DOCS_URL}/metadata-generation`;
export const PLUGIN_SOURCES_DOCS_URL = `${DOCS_URL}/plugins#sources`;
export const WORKTREES_DOCS_URL = `${DOCS_URL}/worktrees`;
export const SCHEDULES_DOCS_URL = `${DOCS_URL}/schedules`;
export const PAIRING_LINK_EXAMPLE = `${WEB_SITE_URL}/#offer=...`;
export const DOWNLOAD_URL = `${WEB_SITE_URL}/download`;
export const COMMUNITY_CHAT_URL = `${WEB_SITE_URL}/discord`;
export const SPONSOR_URL = `${WEB_SITE_URL}/sponsor`;
export const NEW_ISSUE_URL = `${repository}/issues/new`;

/** The change log as markdown. A page may name another place: the local daemon brings its own along. */
export function getChangelogSource(): string {
  const { __RUVAK_CHANGELOG__: own } = globalThis as { __RUVAK_CHANGELOG__?: unknown };
  return typeof own === "string" ? own : "https://raw.githubusercontent.com/ruvak/ruvak/main/CHANGELOG.md";
}

/** Null when the version is not known. */
export function buildMacAppleSiliconDownloadUrl(version: string | null): string | null {
  const number = normalizeVersionForComparison(version);
  return number ? `${repository}/releases/download/v${number}/Ruvak-${number}-arm64.dmg` : null;
}
