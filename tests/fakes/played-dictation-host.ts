/*
 * Plays the host's side of dictation in memory: the segments that a client sends are kept in
 * `chunks`, acknowledged at once if so wished, and joined into the text when the recording is
 * finished. A test steers it through the fields and calls of `host`, while the dictation code gets
 * `host.client`, which reads those same fields whenever it is called. Raw and typed subscriptions
 * share one set of listeners, so each message is offered to both.
 */
import { createDeferred, type Deferred } from "@/base/deferred";
import type { DictationClient } from "@/composer/dictation/dictation";
import type { SessionOutboundMessage } from "@/protocol/session-messages";

type Chunk = [dictationId: string, seq: number, segment: string];

/** A host that takes dictations, and understands what stands in their segments. */
export function createPlayedDictationHost() {
  const listeners = new Set<(message: SessionOutboundMessage) => void>();
  const statusListeners = new Set<(state: { status: "connected" | "disconnected" }) => void>();
  const starts = new Map<string, Deferred<void>>();
  const chunks: Chunk[] = [];
  const host = {
    isConnected: true,
    acknowledges: true,
    /** Streams begin only when `settleStart` says so. */
    holdStarts: false,
    chunks,
    cancelled: [] as string[],
    /** What is wrong with the next recording that is finished. */
    failure: null as string | null,
    settleStart(id: string, error?: Error) {
      // An id whose start was not held has no entry here, and settling it does nothing.
      if (error) starts.get(id)?.reject(error);
      else starts.get(id)?.resolve();
    },
    acknowledge(dictationId: string, ackSeq: number) {
      for (const tell of listeners) tell({ type: "dictation_stream_ack", payload: { dictationId, ackSeq } });
    },
    understand(dictationId: string, text: string) {
      for (const tell of listeners) tell({ type: "dictation_stream_partial", payload: { dictationId, text } });
    },
    setConnected(isConnected: boolean) {
      host.isConnected = isConnected;
      for (const tell of statusListeners) tell({ status: isConnected ? "connected" : "disconnected" });
    },
    client: {
      get isConnected(): boolean {
        return host.isConnected;
      },
      subscribeRawMessages(listener: (message: SessionOutboundMessage) => void) {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
      on: ((type: string, handler: (message: SessionOutboundMessage) => void) => {
        // The set holds this wrapper and not `handler`, so one handler that listens to two types
        // has two entries, and each can be removed without the other.
        const listener = (message: SessionOutboundMessage) => message.type === type && handler(message);
        listeners.add(listener);
        return () => void listeners.delete(listener);
      }) as DictationClient["on"],
      subscribeConnectionStatus: ((listener: (state: { status: "connected" | "disconnected" }) => void) => {
        statusListeners.add(listener);
        // A new listener hears the present state at once, before this call returns, and needn't
        // wait for a change.
        listener({ status: host.isConnected ? "connected" : "disconnected" });
        return () => void statusListeners.delete(listener);
      }) as DictationClient["subscribeConnectionStatus"],
      async startDictationStream(id: string) {
        if (!host.holdStarts) return;
        starts.set(id, createDeferred());
        await starts.get(id)!.promise;
      },
      sendDictationStreamChunk(id: string, seq: number, segment: string) {
        chunks.push([id, seq, segment]);
        // Listeners hear the acknowledgement before this call returns, so the chunk has to be in
        // `chunks` by then.
        if (host.acknowledges) host.acknowledge(id, seq);
      },
      async finishDictationStream(dictationId: string): Promise<{ dictationId: string; text: string }> {
        if (host.failure) throw new Error(host.failure);
        // Segments count in the order in which they came, whatever their `seq`: "a" and then "b"
        // give "a b".
        const segments = chunks.flatMap(([id, , segment]) => (id === dictationId ? [segment] : []));
        return { dictationId, text: segments.join(" ") };
      },
      cancelDictationStream: (id: string) => void host.cancelled.push(id),
    } satisfies DictationClient,
  };
  return host;
}
