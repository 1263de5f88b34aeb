import type { ProjectConfigDraft } from "./config-draft";

/** Keeps what was typed while its form is away: when the line drops, or the file can't be read. */
export class DraftKeeper {
  #kept: { identity: string; draft: ProjectConfigDraft } | null = null;

  keep(identity: string, draft: ProjectConfigDraft): void {
    this.#kept = { identity, draft };
  }

  /** Undefined when the file is another one by now. */
  recall(identity: string): ProjectConfigDraft | undefined {
    return this.#kept?.identity === identity ? this.#kept.draft : undefined;
  }
}
