import { createDeferred } from "../../base/deferred.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { ClientCore } from "../client-core.ts";

const START_TIMEOUT_MS = 30_000;
const ACCEPT_TIMEOUT_MS = 60_000;
/** What an answer may take longer than the daemon said it would. */
const FINAL_MARGIN_MS = 5000;
const UNANNOUNCED_FINAL_TIMEOUT_MS = 300_000;

/**
 * One recording in numbered chunks, and its text. A stream ends with its connection; the sender keeps the recording,
 * and counts the daemon's acknowledgements.
 */
export function dictationOperations({ requests }: ClientCore) {
  return {
    /** Says when the daemon is ready for chunks. */
    async startDictationStream(dictationId: string, format: string): Promise<void> {
      const start = requests.waitForWithCancel((message) => {
        const news = newsOf(dictationId, message);
        return news?.type === "dictation_stream_ack" && news.payload.ackSeq === -1 ? true : null;
      }, START_TIMEOUT_MS);
      try {
        requests.sendSessionMessageStrict({ type: "dictation_stream_start", dictationId, format });
        await start.promise;
      } finally {
        start.cancel(new Error("Cancelled dictation start waiter"));
      }
    },

    sendDictationStreamChunk(dictationId: string, seq: number, audio: string, format: string): void {
      requests.sendSessionMessageStrict({ type: "dictation_stream_chunk", dictationId, seq, audio, format });
    },

    /** Gives the text of the whole recording. The daemon may say first how long it will take. */
    async finishDictationStream(dictationId: string, finalSeq: number) {
      const final = requests.waitForWithCancel((message) => {
        const news = newsOf(dictationId, message);
        return news?.type === "dictation_stream_final" ? news.payload : null;
      }, 0);
      const acceptance = requests.waitForWithCancel((message) => {
        const news = newsOf(dictationId, message);
        return news?.type === "dictation_stream_finish_accepted" ? news.payload.timeoutMs : null;
      }, ACCEPT_TIMEOUT_MS);
      let timer: ReturnType<typeof setTimeout> | undefined;
      try {
        requests.sendSessionMessageStrict({ type: "dictation_stream_finish", dictationId, finalSeq });
        const budgetMs = acceptance.promise.then(
          (timeoutMs) => timeoutMs + FINAL_MARGIN_MS,
          () => UNANNOUNCED_FINAL_TIMEOUT_MS,
        );
        const first = await Promise.race([final.promise, budgetMs]);
        if (typeof first !== "number") return first;
        const { promise: timeout, reject } = createDeferred<never>();
        const error = new Error(`Timeout waiting for dictation finalization (${first}ms)`);
        timer = setTimeout(() => reject(error), first);
        return await Promise.race([final.promise, timeout]);
      } finally {
        clearTimeout(timer);
        const cancelled = new Error("Cancelled dictation finish waiter");
        final.cancel(cancelled);
        acceptance.cancel(cancelled);
      }
    },

    cancelDictationStream(dictationId: string): void {
      requests.sendSessionMessageStrict({ type: "dictation_stream_cancel", dictationId });
    },
  };
}

/** The message, when it is about this dictation. Throws the daemon's words when the dictation has failed. */
function newsOf(dictationId: string, message: SessionOutboundMessage): SessionOutboundMessage | null {
  if (!("payload" in message && "dictationId" in message.payload)) return null;
  if (message.payload.dictationId !== dictationId) return null;
  if (message.type === "dictation_stream_error") throw new Error(message.payload.error);
  return message;
}
