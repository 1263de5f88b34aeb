import { createContext, use, useCallback, useLayoutEffect, useMemo, useState, type ReactNode } from "react";
import { Keyboard, useWindowDimensions } from "react-native";
import { isNative } from "@/device/platform";
import type { MobilePanelSelection, MobilePanelTarget } from "@/panels/panel-state/panel-state";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import type { MobilePanelCommit } from "./panel-motion";
import { usePanelStrip } from "./use-panel-strip";

interface MobilePanelsRuntime {
  strip: ReturnType<typeof usePanelStrip>["strip"];
  /** Runs the action that a swipe stands for, unless the choice has changed since the swipe began. */
  commit: (commit: MobilePanelCommit, action: () => void) => void;
  /** Each blocker counts until it lets go. */
  setOpenGestureBlocked: (token: symbol, isBlocked: boolean) => void;
  windowWidth: number;
}

const RuntimeContext = createContext<MobilePanelsRuntime | null>(null);
const ActivePanelContext = createContext<MobilePanelTarget>("agent");

/** Moves the panels of a compact screen as the panel store wants it, and tells the screens which one is reached. */
export function MobilePanelsProvider({ children }: { children: ReactNode }) {
  const [store] = useState(getPanelStore);
  const [initial] = useState(() => store.getState().mobilePanel);
  const [activePanel, setActivePanel] = useState(initial.target);
  const reach = useCallback(
    ({ target, revision }: MobilePanelSelection) => {
      const { mobilePanel } = store.getState();
      // A newer choice is on its way there, and is told when it arrives.
      if (mobilePanel.revision !== revision || mobilePanel.target !== target) return;
      if (isNative && target !== "agent") Keyboard.dismiss();
      setActivePanel(target);
    },
    [store],
  );
  const { strip, send } = usePanelStrip(initial, reach);

  useLayoutEffect(() => {
    const tell = (selection: MobilePanelSelection) => send({ type: "command", selection });
    // Something that was mounted with this may have chosen a panel already.
    tell(store.getState().mobilePanel);
    return store.subscribe(({ mobilePanel }, before) => {
      if (mobilePanel !== before.mobilePanel) tell(mobilePanel);
    });
  }, [store, send]);

  const { width: windowWidth } = useWindowDimensions();
  const [blockers] = useState(() => new Set<symbol>());
  const runtime = useMemo(
    (): MobilePanelsRuntime => ({
      strip,
      windowWidth,
      commit({ startedRevision }, action) {
        const isStanding = () => store.getState().mobilePanel.revision === startedRevision;
        if (!isStanding()) return;
        action();
        // What the panel would show may be gone by now. The strip then goes back, and only this sends it.
        if (isStanding()) send({ type: "commit.refused", startedRevision });
      },
      setOpenGestureBlocked(token, isBlocked) {
        if (isBlocked) blockers.add(token);
        else blockers.delete(token);
        strip.openGesturesBlocked.set(blockers.size > 0);
      },
    }),
    [strip, send, store, blockers, windowWidth],
  );
  return (
    <RuntimeContext value={runtime}>
      <ActivePanelContext value={activePanel}>{children}</ActivePanelContext>
    </RuntimeContext>
  );
}

export function useMobilePanelsRuntime(): MobilePanelsRuntime {
  const runtime = use(RuntimeContext);
  if (!runtime) throw new Error("useMobilePanelsRuntime must be used within MobilePanelsProvider");
  return runtime;
}

/** Whether the panel has fully slid in, and has not yet slid out. */
export function useIsMobilePanelActive(panel: MobilePanelTarget): boolean {
  return use(ActivePanelContext) === panel;
}

/** For a screen that needs sideways drags itself, as a terminal does while text is selected in it. */
export function useBlockMobilePanelOpenGestures(isBlocked: boolean): void {
  const { setOpenGestureBlocked } = useMobilePanelsRuntime();
  const [token] = useState(() => Symbol("mobile-panel-open-gesture-blocker"));
  useLayoutEffect(() => {
    setOpenGestureBlocked(token, isBlocked);
    return () => setOpenGestureBlocked(token, false);
  }, [setOpenGestureBlocked, token, isBlocked]);
}
