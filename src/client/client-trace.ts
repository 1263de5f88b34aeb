export interface TraceSink {
  isEnabled(): boolean;
  beginSection(name: string, attributes?: Record<string, string>): void;
  /** Ends the innermost open section. */
  endSection(): void;
}

/** Marks what the client does in the app's performance trace, when there is one and it is on. */
export class ClientTrace {
  readonly #sink: TraceSink | undefined;

  constructor(sink: TraceSink | undefined) {
    this.#sink = sink;
  }

  /** Says whether a section was begun: hand that to `endTraceSection`. */
  beginTraceSection(name: string, attributes?: Record<string, string>): boolean {
    if (!this.#sink?.isEnabled()) return false;
    this.#sink.beginSection(name, attributes);
    return true;
  }

  endTraceSection(started: boolean): void {
    if (started) this.#sink?.endSection();
  }

  traceInstant(name: string, attributes?: Record<string, string>): void {
    this.endTraceSection(this.beginTraceSection(name, attributes));
  }
}
