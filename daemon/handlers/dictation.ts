import { toErrorMessage } from "../../src/base/error-message.ts";
import type { WSHelloMessage } from "../../src/protocol/frames.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { LONGEST_WORK } from "../world/speech/speech.ts";
import { Transcript } from "../world/speech/transcript.ts";

interface Dictation {
  id: string;
  transcript: Transcript;
  /** How many chunks have come. */
  length: number;
}

/** Each client has one microphone. */
const dictations = new WeakMap<WSHelloMessage, Dictation>();

const format = "audio/pcm;rate=16000;bits=16";

export const dictation: MessageFamily = {
  handlers: {
    dictation_stream_start({ dictationId, format: given }, { world, client, send }) {
      const { enabled, reason } = world.speech.describe().dictation;
      const error = enabled ? given !== format && `This host can't hear "${given}".` : reason;
      if (error) {
        send({ type: "dictation_stream_error", payload: { dictationId, error, retryable: false } });
        return undefined;
      }
      const transcript = new Transcript(world.speech, (text) => {
        if (dictations.get(client)?.id === dictationId) {
          send({ type: "dictation_stream_partial", payload: { dictationId, text } });
        }
      });
      dictations.set(client, { id: dictationId, transcript, length: 0 });
      send({ type: "dictation_stream_ack", payload: { dictationId, ackSeq: -1 } });
    },
    dictation_stream_chunk({ dictationId, seq, audio }, { client, send }) {
      const current = dictations.get(client);
      if (current?.id !== dictationId) return;
      if (seq === current.length) {
        current.length += 1;
        current.transcript.take(Buffer.from(audio, "base64"));
      }
      send({ type: "dictation_stream_ack", payload: { dictationId, ackSeq: current.length - 1 } });
    },
    async dictation_stream_finish({ dictationId, finalSeq }, { client, send }) {
      const current = dictations.get(client);
      const isKnown = current?.id === dictationId;
      try {
        if (!isKnown || current.length <= finalSeq) throw new Error("This host does not have the whole recording.");
        send({ type: "dictation_stream_finish_accepted", payload: { dictationId, timeoutMs: LONGEST_WORK } });
        const text = await current.transcript.finish();
        if (dictations.get(client) !== current) return undefined;
        send({ type: "dictation_stream_final", payload: { dictationId, text } });
      } catch (error) {
        const payload = { dictationId, error: toErrorMessage(error), retryable: true };
        send({ type: "dictation_stream_error", payload });
      }
      if (isKnown && dictations.get(client) === current) dictations.delete(client);
      return undefined;
    },
    dictation_stream_cancel({ dictationId }, { client }) {
      if (dictations.get(client)?.id === dictationId) dictations.delete(client);
    },
  },
};
