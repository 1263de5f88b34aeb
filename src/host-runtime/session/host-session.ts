import { queryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import { fetchProvidersSnapshot } from "@/replica/providers/provider-snapshot-query";
import { mountServerDataPushRouter } from "@/replica/server-data/push-router";
import { startPushNotifications } from "@/replica/notifications/push-notifications";
import { sessionStore } from "@/session/session-store";
import type { ViewedTimelineOwner } from "@/session/timeline/viewed-timeline-owner";
import { observeOpenWorkspaceAgentIds } from "@/session/workspace-layout/observe-open-agents";
import { ClientActivity } from "./client-activity";
import { followTimelines, type FollowedHost } from "./follow-timelines";
import { forgetGoneLayouts } from "./forget-gone-layouts";
import { forgetUnsent } from "./forget-unsent";
import { followHostEvents } from "./host-events";
import { hostPorts } from "./host-ports";
import { hostWorks } from "./host-work";
import { drainQueuedAgentMessage, drainQueuesOfHost } from "./queue-drain";

/** Keeps the app's picture of a host in step with the host, over one client and all its reconnections. */
export class HostSession {
  readonly client: DaemonClient;
  readonly timelines: ViewedTimelineOwner;
  readonly #host: FollowedHost;
  readonly #activity: ClientActivity;
  readonly #endings: (() => void)[];
  #leaveVoice: (() => void) | undefined;
  #isConnected: boolean | undefined;

  constructor(host: FollowedHost) {
    const { serverId, client } = host;
    const { setViewedTimelineSync } = sessionStore.getState();
    this.#host = host;
    this.client = client;
    this.timelines = followTimelines(host);
    setViewedTimelineSync(serverId, this.timelines);
    this.#activity = new ClientActivity(serverId, client);
    this.#endings = [
      startPushNotifications({ client, serverId }),
      followHostEvents(host),
      hostWorks.follow(host),
      mountServerDataPushRouter({
        client,
        queryClient,
        serverId,
        fetchProvidersSnapshot,
      }),
      hostPorts.voice.subscribe(() => this.#joinVoice()),
      observeOpenWorkspaceAgentIds(serverId, (agentIds) => this.timelines.replaceOpenTabAgentIds(agentIds)),
    ];
    this.#joinVoice();
    this.drainQueues();
  }

  /** To be called when this agent may have finished. */
  drainQueue(agentId: string): void {
    void drainQueuedAgentMessage(this.#host.serverId, agentId);
  }

  /** To be called when any agent may have finished. */
  drainQueues(): void {
    drainQueuesOfHost(this.#host.serverId);
  }

  /** To be called when the host has this agent no more. */
  forgetUnsent(agentId: string): void {
    forgetUnsent(this.client, this.#host.serverId, agentId).catch(() => {}); // If that fails, it stays.
  }

  /** To be called when the host has told of all its workspaces. */
  forgetGoneLayouts(): void {
    forgetGoneLayouts(this.#host.serverId).catch(() => {}); // If that fails, they go the next time.
  }

  /** To be called at the start too. What has not changed does nothing. */
  update({ isVisible, isConnected }: { isVisible: boolean; isConnected: boolean }): void {
    const { serverId } = this.#host;
    this.#activity.setVisible(isVisible);
    this.timelines.setActive(isVisible);
    if (isConnected === this.#isConnected) return;
    this.#isConnected = isConnected;
    hostPorts.voice.current?.updateSessionConnection(serverId, isConnected);
    if (!isConnected) {
      const { flushAgentLastActivity, setInitializingAgents } = sessionStore.getState();
      flushAgentLastActivity();
      // The pages of these agents will not come any more. Whoever still needs one asks anew.
      setInitializingAgents(serverId, (agents) => (agents.size > 0 ? new Map() : agents));
    }
    this.timelines.setConnected(isConnected);
  }

  end(): void {
    this.#leaveVoice?.();
    const { sessions, setViewedTimelineSync } = sessionStore.getState();
    const { serverId } = this.#host;
    // The next client's session may have begun already.
    if (sessions.get(serverId)?.viewedTimelineSync === this.timelines) setViewedTimelineSync(serverId, null);
    this.timelines.dispose();
    this.#activity.end();
    for (const end of this.#endings) end();
  }

  #joinVoice(): void {
    const { serverId, client } = this.#host;
    const { setIsPlayingAudio } = sessionStore.getState();
    this.#leaveVoice?.();
    this.#leaveVoice = hostPorts.voice.current?.registerSession({
      serverId,
      setVoiceMode: (enabled, agentId) => client.setVoiceMode(enabled, agentId),
      sendVoiceAudioChunk: (audio, format) => client.sendVoiceAudioChunk(audio, format),
      audioPlayed: (id) => client.audioPlayed(id),
      setAssistantAudioPlaying: (isPlaying) => setIsPlayingAudio(serverId, isPlaying),
    });
    if (this.#isConnected !== undefined) hostPorts.voice.current?.updateSessionConnection(serverId, this.#isConnected);
  }
}
