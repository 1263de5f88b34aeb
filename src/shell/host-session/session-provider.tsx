/*
 * Ties a host session to the life of a component. One effect starts the session and ends it on
 * cleanup, another tells it after every render whether the app is visible and connected, and a
 * third reports to the client what has the focus. The session sits in a ref, so storing it causes
 * no further render.
 */
import { useEffect, useRef, type ReactNode } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import { useAppVisible } from "@/device/use-app-visible";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useVoiceAudioEngineOptional, useVoiceRuntimeOptional } from "@/host-runtime/voice/voice-context";
import { useSessionStore } from "@/session/use-session-store";
import { useToast } from "@/ui/overlays/toast";
import { reportClientActivity } from "./client-activity";
import { startHostSession, type HostSession, type HostSessionListeners } from "./host-session";

/**
 * One shared object, because a default written as {} in the parameter list would be new on every
 * render and, as a dependency below, would restart the session each time.
 */
const noListeners: HostSessionListeners = {};

interface SessionProviderProps {
  serverId: string;
  client: DaemonClient;
  /** Always the same object: another one starts the session anew. */
  listeners?: HostSessionListeners;
  children?: ReactNode;
}

/** Lives as long as the host has this client. Draws nothing itself. */
export function SessionProvider({ serverId, client, listeners = noListeners, children }: SessionProviderProps) {
  const isConnected = useHostRuntimeIsConnected(serverId);
  const isVisible = useAppVisible();
  const focusedAgentId = useSessionStore(({ sessions }) => sessions.get(serverId)?.focusedAgentId ?? null);
  const focusedTerminalId = useSessionStore(({ sessions }) => sessions.get(serverId)?.focusedTerminalId ?? null);
  const voice = useVoiceRuntimeOptional();
  const audioEngine = useVoiceAudioEngineOptional();
  const { error: showError } = useToast();

  // What reportClientActivity returns serves as the cleanup before the next report.
  useEffect(
    () => reportClientActivity({ client, focusedAgentId, focusedTerminalId, appVisible: isVisible }),
    [client, focusedAgentId, focusedTerminalId, isVisible],
  );

  const session = useRef<HostSession>(null);
  // Effects run in the order they are written, so this one has to stay above the one that calls
  // update.
  useEffect(() => {
    const runtime = getHostRuntimeStore();
    const started = startHostSession({ serverId, client, runtime, voice, audioEngine, showError, listeners });
    session.current = started;
    // Ends the session that this very run started; on a changed dependency that happens before the
    // next one starts.
    return () => started.end();
  }, [serverId, client, voice, audioEngine, showError, listeners]);
  // After every drawing, so that a session that was just started hears of it too.
  useEffect(() => session.current?.update({ isVisible, isConnected }));

  return children;
}
