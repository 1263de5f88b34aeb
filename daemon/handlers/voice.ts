import { newId } from "../../src/base/random.ts";
import type { WSHelloMessage } from "../../src/protocol/frames.ts";
import type { ActivityLogEntry } from "../../src/protocol/voice-messages.ts";
import type { MessageFamily, RequestContext } from "../sessions/message-family.ts";
import { hasSpeech, say } from "../world/speech.ts";
import { identifyPrompt } from "./agent-turns.ts";

/** What a client speaks of with an agent. */
interface Conversation {
  agentId: string;
  isSpeaking: boolean;
  /** The question that is still to be answered. */
  question?: object | undefined;
}

const conversations = new WeakMap<WSHelloMessage, Conversation>();

/** This host has no ears: whatever is said, it understands this. */
const understood = "What can you do?";

function log({ send }: RequestContext, entry: Pick<ActivityLogEntry, "type" | "content" | "metadata">): void {
  send({ type: "activity_log", payload: { id: newId(), timestamp: new Date(), ...entry } });
}

async function answer(conversation: Conversation, context: RequestContext): Promise<undefined> {
  const { world, host, send } = context;
  const question = (conversation.question = {});
  send({ type: "transcription_result", payload: { requestId: newId(), text: understood } });
  log(context, { type: "transcript", content: understood });
  const agent = world.agents.get(conversation.agentId);
  await agent.prompt({ text: understood, ...identifyPrompt(undefined, host.faults) });
  await world.agents.whenSettled(agent.id);
  if (conversation.question !== question) return;
  const speech = say(agent.lastMessage ?? "");
  const size = Math.ceil(speech.length / 3);
  const groupId = newId();
  // Real hosts make the pieces side by side, and send each when it is ready.
  for (const chunkIndex of [2, 0, 1]) {
    const audio = speech.subarray(chunkIndex * size, (chunkIndex + 1) * size).toString("base64");
    const place = { groupId, chunkIndex, isLastChunk: chunkIndex === 1 };
    send({ type: "audio_output", payload: { id: newId(), audio, format: "pcm", isVoiceMode: true, ...place } });
  }
}

export const voice: MessageFamily = {
  handlers: {
    set_voice_mode({ enabled, agentId, requestId }, { world, client, send }) {
      const before = conversations.get(client);
      if (before) before.question = undefined;
      conversations.delete(client);
      if (enabled) conversations.set(client, { agentId: world.agents.get(agentId ?? "").id, isSpeaking: false });
      if (requestId === undefined) return;
      const payload = { requestId, enabled, agentId: agentId ?? null, accepted: true, error: null };
      send({ type: "set_voice_mode_response", payload });
    },
    voice_audio_chunk({ audio }, context) {
      const conversation = conversations.get(context.client);
      const isSpeaking = hasSpeech(Buffer.from(audio, "base64"));
      if (!conversation || conversation.isSpeaking === isSpeaking) return undefined;
      conversation.isSpeaking = isSpeaking;
      context.send({ type: "voice_input_state", payload: { isSpeaking } });
      return isSpeaking ? undefined : answer(conversation, context);
    },
    audio_played() {},
    abort_request(_message, context) {
      const conversation = conversations.get(context.client);
      if (!conversation) return;
      conversation.question = undefined;
      try {
        context.world.agents.get(conversation.agentId).cancel("Stopped by the user");
      } catch {
        const content = "The agent could not be stopped: it is gone.";
        log(context, { type: "error", content, metadata: { voiceAbortFailed: true } });
      }
    },
  },
};
