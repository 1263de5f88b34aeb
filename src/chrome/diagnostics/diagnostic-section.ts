import { toErrorMessage } from "@/base/error-message";

export interface DiagnosticLine {
  label: string;
  value: string;
}

/** What one step of the report has found out. */
export interface DiagnosticCollection {
  sections: string[];
  status: "done" | "failed";
}

export function formatDiagnosticSection(title: string, lines: readonly DiagnosticLine[]): string {
  return [title, ...lines.map(({ label, value }) => `  ${label}: ${value}`)].join("\n");
}

export function formatFailedSection(title: string, error: unknown): string {
  return formatDiagnosticSection(title, [{ label: "Error", value: toErrorMessage(error) }]);
}

/** The text's lines below the title, without the empty ones. */
export function formatTextSection(title: string, contents: string, whenEmpty: string): string {
  const lines = contents.split(/\r?\n/).filter(Boolean);
  return [title, ...(lines.length > 0 ? lines : [whenEmpty]).map((line) => `  ${line}`)].join("\n");
}
