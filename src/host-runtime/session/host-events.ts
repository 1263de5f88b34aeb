/*
 * Routes what a host sends unasked into the stores and notices of the app. One subscription covers
 * the feeds, and its `switch` gives each message to the store, query cache or notifier concerned.
 * Speech and voice messages take a second path, through listeners on the client, to the voice
 * runtime or to a plain audio player. The function that is returned ends both paths, and has to be
 * called when the session ends.
 */
import { queryClient } from "@/base/query-client";
import type { SessionEventSubscription } from "@/protocol/connection-messages";
import { parseServerInfoStatusPayload } from "@/protocol/server-info";
import { applyCheckoutStatusUpdateFromEvent } from "@/replica/server-data/apply-checkout-status";
import { addPendingPermission, removePendingPermission } from "@/session/pending-permissions";
import { providerSubagentStore } from "@/session/provider-subagents/provider-subagent-store";
import { sessionStore } from "@/session/session-store";
import { workspaceSetupStore } from "@/session/workspace-setup/setup-store";
import { AssistantAudio } from "./assistant-audio";
import { hostPorts } from "./host-ports";
import type { HostWithClient } from "./host-work";
import { createAgentAttentionNotifier, notifyTerminalAttentionRequired } from "./attention-notices";

/**
 * A feed's name need not be the type of its message: "status.server_info" comes in as "status".
 * "activity_log" has no case in the switch below; `followVoice` listens for messages of that type.
 */
const feeds: SessionEventSubscription[] = [
  "agent_attention_required",
  "terminal_attention_required",
  "agent_permission_request",
  "agent_permission_resolved",
  "agent.provider_subagents.update",
  "checkout_status_update",
  "workspace_setup_progress",
  "status.server_info",
  "activity_log",
];

/** Takes in what the host tells by itself. Gives back what ends it. */
export function followHostEvents(host: HostWithClient): () => void {
  const { serverId, client } = host;
  const { setPendingPermissions, updateSessionServerInfo } = sessionStore.getState();
  // Made once for each followed host, outside the handler, so that all its notices go through the
  // same notifier.
  const notifyAgentAttentionRequired = createAgentAttentionNotifier(serverId);
  const subscription = client.observeEvents(feeds, { notifications: true });
  subscription.subscribe({
    snapshot() {},
    update(message) {
      // A message type without a case is ignored.
      switch (message.type) {
        case "agent_attention_required":
          return notifyAgentAttentionRequired(message.payload);
        case "terminal_attention_required":
          return notifyTerminalAttentionRequired(serverId, message.payload);
        case "agent_permission_request": {
          const { agentId, request } = message.payload;
          // The change is a function of the current map, so requests that arrive in quick
          // succession build on one another.
          return setPendingPermissions(serverId, (pending) => addPendingPermission(pending, agentId, request));
        }
        case "agent_permission_resolved": {
          const { agentId, requestId } = message.payload;
          // Matched by agent and request, since several agents, or one agent several times, may be
          // waiting for an answer.
          return setPendingPermissions(serverId, (pending) => removePendingPermission(pending, agentId, requestId));
        }
        case "agent.provider_subagents.update":
          return providerSubagentStore.getState().applyUpdate(serverId, message.payload);
        case "checkout_status_update":
          return applyCheckoutStatusUpdateFromEvent({ queryClient, serverId, message });
        case "workspace_setup_progress":
          return workspaceSetupStore.getState().upsertProgress({ serverId, payload: message.payload });
        case "status": {
          const info = parseServerInfoStatusPayload(message.payload);
          // A status payload that doesn't parse as server info changes nothing.
          return info && updateSessionServerInfo(serverId, info);
        }
      }
    },
  });
  const stopVoice = followVoice(host);
  return () => {
    // Releasing is asynchronous and may fail, for instance when the connection is gone. That is
    // only logged, and voice is stopped without waiting for it.
    subscription.release().catch((error: unknown) => console.warn("[Session] Failed to release feeds", error));
    stopVoice();
  };
}

/** These come without being asked for. */
function followVoice({ serverId, client }: HostWithClient): () => void {
  // Takes the ports and not their current values. `voice.current` is read at each message, so a
  // voice runtime that is connected later takes part at once.
  const { voice, showError, audioEngine } = hostPorts;
  const showPlaying = (isPlaying: boolean) => sessionStore.getState().setIsPlayingAudio(serverId, isPlaying);
  const audio = new AssistantAudio({ client, engine: audioEngine, showPlaying });
  const stops = [
    client.on("audio_output", ({ payload }) => {
      // Audio of voice mode needs the runtime. Without one, it is played like any other audio.
      if (payload.isVoiceMode && voice.current) voice.current.handleAudioOutput(serverId, payload);
      else void audio.take(payload);
    }),
    client.on("activity_log", ({ payload: { type, metadata, content } }) => {
      // A host that can't hear or speak would look like one that listens.
      const isTalking =
        voice.current?.state.getState().isVoiceMode && voice.current.state.getState().activeServerId === serverId;
      // An error is shown if voice mode is on with this very host, or if a voice abort has failed,
      // whatever the mode. With voice mode on at another host, an ordinary error is not shown.
      if (type === "error" && (isTalking || metadata?.["voiceAbortFailed"] === true)) showError.current?.(content);
    }),
    client.on("transcription_result", ({ payload }) =>
      voice.current?.onTranscriptionResult(serverId, payload.text.trim()),
    ),
    client.on("voice_input_state", ({ payload }) =>
      voice.current?.onServerSpeechStateChanged(serverId, payload.isSpeaking),
    ),
  ];
  // The listeners go first, so that no more audio can be handed to a player that has ended.
  return () => {
    for (const stop of stops) stop();
    audio.end();
  };
}
