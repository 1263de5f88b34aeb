/*
 * Lets a client talk with an agent. Chunks of sound go into Utterances, which hands back a whole
 * utterance once one has ended; answer then turns it into text, prompts the agent, waits for the
 * turn to finish and sends the reply in pieces of audio. Each client has at most one conversation,
 * started and ended by set_voice_mode, and the playing, stopping and aborting handlers act on its
 * current answer. Failures while answering go to the activity log.
 */
import { toErrorMessage } from "../../src/base/error-message.ts";
import { newId } from "../../src/base/random.ts";
import type { WSHelloMessage } from "../../src/protocol/frames.ts";
import type { ActivityLogEntry } from "../../src/protocol/voice-messages.ts";
import type { MessageFamily, Push, RequestContext } from "../sessions/message-family.ts";
import { SpokenAnswer } from "../world/speech/spoken-answer.ts";
import { Utterances } from "../world/speech/utterances.ts";
import { identifyPrompt } from "./agent-turns.ts";

/** What a client speaks of with an agent. */
interface Conversation {
  agentId: string;
  utterances: Utterances;
  /** To what was said last. */
  answer?: SpokenAnswer | undefined;
}

/** How much of the sound before a word belongs to it, in seconds. */
const leadIn = 0.3;

/**
 * Keyed by the client's hello object, and weakly, so a conversation doesn't outlive a client that
 * is no longer referenced.
 */
const conversations = new WeakMap<WSHelloMessage, Conversation>();

/** Who follows the log of a client's conversations. */
const logs = new WeakMap<WSHelloMessage, Set<Push>>();

function log({ client }: RequestContext, entry: Pick<ActivityLogEntry, "type" | "content" | "metadata">): void {
  const payload = { id: newId(), timestamp: new Date(), ...entry };
  // With no followers the entry is lost; nothing is stored for those who come later.
  for (const push of logs.get(client) ?? []) push({ type: "activity_log", payload });
}

async function answer(conversation: Conversation, utterance: Uint8Array, context: RequestContext): Promise<void> {
  const { world, host, send } = context;
  // Set before the first wait, so that stop and played can reach this reply while the text or the
  // agent's turn is still pending.
  const reply = (conversation.answer = new SpokenAnswer());
  const understand = (text: string) => send({ type: "transcription_result", payload: { requestId: newId(), text } });
  // Stays empty if toText throws. The client then still gets a transcription result, an empty one,
  // and the error goes on to the caller's log.
  let text = "";
  try {
    text = await world.speech.toText(utterance);
  } finally {
    understand(text);
  }
  // Sound without words ends here and does not reach the agent.
  if (!text) return;
  log(context, { type: "transcript", content: text });
  const agent = world.agents.get(conversation.agentId);
  // Must be read before the prompt is added, as it marks where the old part of the timeline ends.
  const { maxSeq } = agent.timeline;
  await agent.prompt({ text, ...identifyPrompt(undefined, host.faults) });
  await world.agents.whenDone(agent.id);
  // If maxSeq was 12, a last assistant message starting at 13 or later is the reply. One starting
  // at 9 belongs to an earlier turn, and an empty text is spoken instead.
  const said = agent.timeline.entries.findLast(({ item }) => item.type === "assistant_message");
  // What was said before is no answer to this.
  const words = said && said.seqStart > maxSeq ? agent.lastMessage : null;
  // One id for all pieces of this reply, so a client can tell them from those of the next.
  const groupId = newId();
  await reply.speak(words ?? "", world.speech, ({ audio, place, isLast }) => {
    const payload = { id: newId(), audio: audio.toString("base64"), format: "wav", isVoiceMode: true, groupId };
    send({ type: "audio_output", payload: { ...payload, chunkIndex: place, isLastChunk: isLast } });
  });
}

export const voice: MessageFamily = {
  events: {
    activity_log: (_world, client) => (push) => {
      // The set is made for the first follower and kept in the map when the last one leaves.
      const followers = logs.get(client) ?? new Set();
      logs.set(client, followers.add(push));
      return () => followers.delete(push);
    },
  },
  handlers: {
    set_voice_mode({ enabled, agentId, requestId }, { world, client, send }) {
      // The old reply is stopped before its conversation is dropped; afterwards nothing here could
      // reach it. This happens on switching on as well as off.
      conversations.get(client)?.answer?.stop();
      conversations.delete(client);
      const { voice: readiness } = world.speech.describe();
      // Switching off is accepted even where speech isn't available.
      const accepted = !enabled || readiness.enabled;
      if (enabled && accepted) {
        // The lookup comes before the new conversation is stored, so if it throws the client is
        // left without one.
        const agent = world.agents.get(agentId ?? "");
        conversations.set(client, { agentId: agent.id, utterances: new Utterances(leadIn) });
      }
      // A request without an id takes effect but gets no response.
      if (requestId === undefined) return;
      const error = accepted ? null : readiness.reason;
      const payload = { requestId, enabled: enabled && accepted, agentId: agentId ?? null, accepted, error };
      send({ type: "set_voice_mode_response", payload });
    },
    async voice_audio_chunk({ audio }, context) {
      const conversation = conversations.get(context.client);
      if (!conversation) return undefined;
      const { utterances } = conversation;
      // Read before take, which may change it; the comparison below reports just the changes.
      const wasSpeaking = utterances.isSpeaking;
      const utterance = utterances.take(Buffer.from(audio, "base64"));
      if (utterances.isSpeaking !== wasSpeaking) {
        context.send({ type: "voice_input_state", payload: { isSpeaking: utterances.isSpeaking } });
      }
      // The agent stops talking when the person begins.
      if (utterances.isSpeaking) conversation.answer?.stop();
      if (!utterance) return undefined;
      try {
        await answer(conversation, utterance, context);
      } catch (error) {
        // Caught here so that one failed utterance leaves the conversation open for the next.
        log(context, { type: "error", content: toErrorMessage(error) });
      }
      return undefined;
    },
    audio_played(_message, { client }) {
      conversations.get(client)?.answer?.played();
    },
    abort_request(_message, context) {
      const conversation = conversations.get(context.client);
      if (!conversation) return;
      conversation.answer?.stop();
      try {
        // Aborting silences the reply first and then stops the agent's turn. The conversation
        // itself stays, so the client can go on speaking.
        context.world.agents.get(conversation.agentId).stop("Stopped by the user");
      } catch {
        const content = "The agent could not be stopped: it is gone.";
        log(context, { type: "error", content, metadata: { voiceAbortFailed: true } });
      }
    },
  },
};
