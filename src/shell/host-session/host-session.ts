import type { DaemonClient } from "@/client/daemon-client";
import type { VoiceAudioEngine, VoiceRuntime } from "@/host-runtime/voice/voice-context";
import { startPushNotifications } from "@/replica/workspace/push-notifications";
import { sessionStore } from "@/session/session-store";
import { followHostEvents, type HostNewsListeners } from "./host-events";
import { followViewedTimelines, type SessionRuntime } from "./timeline-ports";

/** What lies above or beside a host's session. What is left out does not happen. */
export interface HostSessionListeners extends HostNewsListeners {
  /** Tells which agents are open in tabs: at once, and after every change. Gives back what ends it. */
  observeOpenAgentIds?: (serverId: string, listener: (agentIds: string[]) => void) => () => void;
  /** The agent's timeline is up to date: what stood in for it can go. */
  onTimelineCaughtUp?: (serverId: string, agentId: string) => void;
}

interface HostSessionOptions {
  serverId: string;
  client: DaemonClient;
  runtime: SessionRuntime;
  voice: VoiceRuntime | null;
  audioEngine: VoiceAudioEngine | null;
  showError: (message: string) => void;
  listeners: HostSessionListeners;
}

export interface HostSession {
  /** To be called at the start too. What has not changed does nothing. */
  update(now: { isVisible: boolean; isConnected: boolean }): void;
  end(): void;
}

/** Keeps the app's picture of a host in step with the host, over one client and all its reconnections. */
export function startHostSession({ listeners, ...host }: HostSessionOptions): HostSession {
  const { serverId, client, voice } = host;
  const actions = sessionStore.getState();
  const stopPushNotifications = startPushNotifications({ client, serverId });
  const serverInfo = client.getLastServerInfoMessage();
  if (serverInfo) actions.updateSessionServerInfo(serverId, serverInfo);
  const leaveVoice = voice?.registerSession({
    serverId,
    setVoiceMode: (enabled, agentId) => client.setVoiceMode(enabled, agentId),
    sendVoiceAudioChunk: (audio, format) => client.sendVoiceAudioChunk(audio, format),
    audioPlayed: (id) => client.audioPlayed(id),
    abortRequest: () => client.abortRequest(),
    setAssistantAudioPlaying: (isPlaying) => actions.setIsPlayingAudio(serverId, isPlaying),
  });
  const onCatchUpEnded = (agentId: string) => listeners.onTimelineCaughtUp?.(serverId, agentId);
  const timelines = followViewedTimelines({ ...host, onCatchUpEnded });
  actions.setViewedTimelineSync(serverId, timelines);
  const stopTabs = listeners.observeOpenAgentIds?.(serverId, (agentIds) => timelines.replaceOpenTabAgentIds(agentIds));
  const stopEvents = followHostEvents({ ...host, listeners });
  let wasConnected: boolean | undefined;

  return {
    update({ isVisible, isConnected }) {
      timelines.setActive(isVisible);
      if (isConnected === wasConnected) return;
      wasConnected = isConnected;
      voice?.updateSessionConnection(serverId, isConnected);
      if (!isConnected) {
        actions.flushAgentLastActivity();
        // Their pages will not come. Whoever still wants one asks anew.
        actions.setInitializingAgents(serverId, (agents) => (agents.size > 0 ? new Map() : agents));
      }
      timelines.setConnected(isConnected);
    },
    end() {
      stopPushNotifications();
      leaveVoice?.();
      stopTabs?.();
      actions.setViewedTimelineSync(serverId, null);
      timelines.dispose();
      stopEvents();
    },
  };
}
