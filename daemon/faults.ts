import type { ServerFeature } from "../src/protocol/server-info.ts";
import type { SessionInboundMessage } from "../src/protocol/session-messages.ts";

/** What goes wrong on purpose, for tests. Can be changed while the daemon runs. */
export interface Faults {
  /** No password is the right one. */
  refusePassword?: boolean;
  /** Flags that the daemon leaves out; true for all of them, as an old one does. Counts from the next hello. */
  withoutFeatures?: ServerFeature[] | true;
  /** Takes in whatever comes, and says nothing. */
  stalled?: boolean;
  /** Runs before a request is carried out: wait in it to delay the request, throw to refuse it. */
  beforeRequest?: (message: SessionInboundMessage) => Promise<void> | void;
  /** Runs when a request has been carried out: wait in it to delay the answer, drop the connection to lose it. */
  beforeAnswer?: (message: SessionInboundMessage) => Promise<void> | void;
  /** Files that are sent end after so many bytes, as if that were all. */
  cutFilesAt?: number;
}
