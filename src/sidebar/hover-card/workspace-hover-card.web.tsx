import {
  createContext,
  startTransition,
  use,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type ReactNode,
  type RefObject,
} from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { domElement } from "@/ui/dom-element";
import type { Rect } from "@/ui/overlays/floating-types";
import { FloatingSurface } from "@/ui/overlays/floating-surface";
import { Overlay } from "@/ui/overlays/overlay";
import { useOverlayLayer } from "@/ui/overlays/overlay-layers";
import { useHoverSafeZone } from "@/ui/overlays/use-hover-safe-zone";
import { useSidebarEntries } from "../model/sidebar-model-provider";
import { computeHoverCardPosition } from "./hover-card-position";
import { WorkspaceFacts } from "./workspace-facts";

type RowRef = RefObject<HostInstance | null>;

interface HoveredRow {
  rowRef: RowRef;
  workspaceKey: string;
  /** Where the row was when the card came to it: the card stays there while the list scrolls. */
  rect: Rect;
}

/** Time to get from the row to the card. */
const CLOSE_DELAY_MS = 100;

function createHoverCard(show: (row: HoveredRow | null) => void) {
  let current: RowRef | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function close(rowRef: RowRef): void {
    if (rowRef !== current) return;
    clearTimeout(timer);
    current = null;
    show(null);
  }
  return {
    open(row: HoveredRow): void {
      clearTimeout(timer);
      current = row.rowRef;
      // The row lights up first, and a mouse that only passes does not wait for the card.
      startTransition(() => show(row));
    },
    stay: () => clearTimeout(timer),
    /**
     * Only for the row that the card belongs to: once it has gone to another row, leaving the first changes nothing.
     */
    leave(rowRef: RowRef): void {
      if (rowRef !== current) return;
      clearTimeout(timer);
      timer = setTimeout(close, CLOSE_DELAY_MS, rowRef);
    },
    close,
  };
}

const HoverCardContext = createContext<ReturnType<typeof createHoverCard> | null>(null);

function useHoverCard() {
  const card = use(HoverCardContext);
  if (!card) throw new Error("A row's card must stand within a list.");
  return card;
}

/** Holds the one card of a list: a mouse that goes from row to row changes what it says, and none is built anew. */
export function WorkspaceHoverCardProvider({ children }: { children: ReactNode }) {
  const [row, setRow] = useState<HoveredRow | null>(null);
  const [card] = useState(() => createHoverCard(setRow));
  useEffect(() => card.stay, [card]);
  return (
    <HoverCardContext value={card}>
      {children}
      {row && <OpenCard {...row} />}
    </HoverCardContext>
  );
}

interface Props extends Pick<HoveredRow, "rowRef" | "workspaceKey"> {
  /** The mouse is over the row. */
  isOver: boolean;
  /** The row is dragged, or something else of it is open: the card goes at once, and comes with the next visit. */
  isBlocked: boolean;
}

/** Brings the facts of a workspace beside its row, for as long as a mouse rests on either. */
export function WorkspaceHoverCard({ rowRef, workspaceKey, isOver, isBlocked }: Props): null {
  const card = useHoverCard();
  const open = useEffectEvent(() => {
    const rect = domElement(rowRef.current)?.getBoundingClientRect();
    if (rect && !isBlocked) card.open({ rowRef, workspaceKey, rect });
  });
  useEffect(() => {
    if (!isOver) return;
    open();
    // After a click on the row the person goes on to something else while the mouse is still over the row. The card
    // would be in the way, so it closes; one that was about to open does not.
    const element = domElement(rowRef.current);
    const close = () => card.close(rowRef);
    element?.addEventListener("click", close);
    return () => {
      element?.removeEventListener("click", close);
      card.leave(rowRef);
    };
  }, [isOver, card, rowRef]);
  useEffect(() => {
    if (isBlocked) card.close(rowRef);
  }, [isBlocked, card, rowRef]);
  return null;
}

function OpenCard({ rowRef, workspaceKey, rect }: HoveredRow) {
  const { t } = useTranslation();
  const hoverCard = useHoverCard();
  const entry = useSidebarEntries((entries) => entries.get(workspaceKey));
  const surface = useRef<HostInstance>(null);
  const layer = useOverlayLayer("floating");
  useHoverSafeZone({
    enabled: true,
    triggerRef: rowRef,
    contentRef: surface,
    onEnterSafeZone: hoverCard.stay,
    onLeaveSafeZone: () => hoverCard.leave(rowRef),
  });
  useEffect(() => {
    const close = () => hoverCard.close(rowRef);
    // Text fields keep their keys to themselves.
    window.addEventListener("keydown", close, { capture: true });
    return () => window.removeEventListener("keydown", close, { capture: true });
  }, [hoverCard, rowRef]);
  // With every drawing: another workspace may have more to tell.
  useLayoutEffect(() => {
    const element = domElement(surface.current);
    if (!element) return;
    const { x, y } = computeHoverCardPosition({
      triggerRect: rect,
      contentSize: { width: element.offsetWidth, height: element.offsetHeight },
      displayArea: { x: 0, y: 0, width: window.innerWidth, height: window.innerHeight },
      offset: 4,
    });
    element.style.left = `${x}px`;
    element.style.top = `${y}px`;
  });
  return (
    entry && (
      <Overlay layer={layer}>
        <FloatingSurface
          ref={surface}
          fadeMs={80}
          role="menu"
          aria-label={t("workspace.hoverCard.scriptsAccessibility")}
          testID="workspace-hover-card"
          style={styles.card}
        >
          <View style={styles.facts}>
            <WorkspaceFacts entry={entry} />
          </View>
        </FloatingSurface>
      </Overlay>
    )
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  card: { position: "absolute", width: 260 },
  facts: { gap: spacing[1.5], padding: spacing[3] },
}));
