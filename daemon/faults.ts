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
  /** How the timeline knows a prompt, as with older daemons: by the client's id alone, or by nothing but its text. */
  promptEcho?: "message id" | "text";
  /** True for pushes that get lost on the way. */
  losePush?: (message: { type: string; payload?: object }) => boolean;
  /** Files that are sent end after so many bytes, as if that were all. */
  cutFilesAt?: number;
}
