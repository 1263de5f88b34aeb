export interface ChangelogSection {
  /** Null for what stands right below a release's heading. */
  title: string | null;
  /** Markdown. */
  body: string;
}

export interface ChangelogRelease {
  version: string;
  /** As it is written; empty when there is none. */
  date: string;
  sections: ChangelogSection[];
}

interface OpenSection {
  title: string | null;
  lines: string[];
}

const fenceMarker = /^\s*(`{3,}|~{3,})/;
const headingLine = /^ {0,3}(##|###)(?:[ \t]+(.*?))?[ \t]*$/;
const closingMarks = /(^|[ \t]+)#+[ \t]*$/;

/** Reads the releases of a change log in the order in which it lists them. What stands before the first is left out. */
export function parseChangelog(markdown: string): ChangelogRelease[] {
  const releases: { heading: string; sections: OpenSection[] }[] = [];
  /** The marker that has opened a block of code, in which nothing is a heading. */
  let fence: string | undefined;
  for (const line of markdown.split(/\r?\n/)) {
    const marker = fenceMarker.exec(line)?.[1];
    const [, level, text = ""] = (!fence && !marker && headingLine.exec(line)) || [];
    if (marker && !fence) fence = marker;
    else if (fence && marker?.startsWith(fence)) fence = undefined;

    const sections = releases.at(-1)?.sections;
    if (level === "##") releases.push({ heading: text, sections: [{ title: null, lines: [] }] });
    else if (level === "###") sections?.push({ title: text.replace(closingMarks, "").trim() || null, lines: [] });
    else sections?.at(-1)?.lines.push(line);
  }
  return releases.map((release) => ({
    ...splitReleaseHeading(release.heading),
    sections: release.sections
      .map(({ title, lines }) => ({ title, body: trimBlankLines(lines).join("\n") }))
      .filter(({ title, body }) => title !== null || body !== ""),
  }));
}

const isText = (line: string) => line.trim() !== "";

function trimBlankLines(lines: string[]): string[] {
  return lines.slice(Math.max(0, lines.findIndex(isText)), lines.findLastIndex(isText) + 1);
}

/** "1.4.0 - 2025-03-02", "[v1.4.0](address) – 2025-03-02" and "1.4.0 (2025-03-02)" all say the same. */
function splitReleaseHeading(heading: string): Pick<ChangelogRelease, "version" | "date"> {
  const text = heading
    .replace(closingMarks, "")
    .replaceAll(/\[([^\]]*)\]\([^)]*\)/g, "$1")
    .trim();
  const [, version = text, date = ""] = /^(.*?)\s+[-–—]\s+(.+)$/.exec(text) ?? /^(.*?)\s*\((.+)\)$/.exec(text) ?? [];
  return { version: normalizeVersion(version), date: date.trim() };
}

function normalizeVersion(version: string): string {
  return version
    .trim()
    .replace(/^\[([^\]]*)\]$/, "$1")
    .trim()
    .replace(/^v(?=\d)/i, "");
}
