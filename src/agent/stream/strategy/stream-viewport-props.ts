import type { ReactNode, RefObject } from "react";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { ReadingSpot } from "../kept-view";

/** The rows of a conversation, each list in the order of the strategy. */
export interface StreamSegments {
  /** Older rows, of which only those are drawn that are looked at. They are always older than the other two. */
  historyVirtualized: readonly StreamItem[];
  historyMounted: readonly StreamItem[];
  liveHead: readonly StreamItem[];
}

/** What a mounted viewport can be asked for. */
export interface StreamViewportHandle {
  /** Brings the newest end into view and keeps it there, until the reader scrolls up. */
  scrollToBottom(): void;
  /** Brings the first row of a message to the top. Only pages offer it. */
  scrollToMessage?(messageId: string): void;
}

/**
 * What a viewport draws. It keeps each row mounted for as long as it is shown, also on its way from what is live into
 * the history. It begins at the newest end and stays there until the reader scrolls up; after that, what is read keeps
 * its place. It watches the sizes of what it has drawn and its own, so it needs no notice when something grows.
 */
export interface StreamViewportProps {
  agentId: string;
  segments: StreamSegments;
  /**
   * Gives a row, or null where there is nothing to draw: its content, then what stands below it. The space to the next
   * row is padding inside it, since a margin would fall outside what is measured. An item keeps its id for as long as it
   * is shown. All rows are asked for anew when this function changes, so the rows themselves have to be memoised.
   */
  renderRow: (item: StreamItem) => ReactNode;
  /** What comes after the newest row: questions of the agent, the working indicator, room for what lies above. */
  liveAuxiliary: ReactNode;
  /** Shown in place of the rows where there are none, above what comes after them. */
  listEmptyComponent: ReactNode;
  /** Holds the mounted viewport's handle. */
  viewportRef: RefObject<StreamViewportHandle | null>;
  onNearBottomChange: (isNearBottom: boolean) => void;
  /** Tells which row is being read, by its item's id. Only pages tell it. */
  onReadingPositionChange?: (itemId: string | null) => void;
  /** Where it begins instead of the end. Only pages go there. */
  initialSpot?: ReadingSpot | null;
  /** Tells when it goes where the reader was; null at the end. */
  onLeave?: (spot: ReadingSpot | null) => void;
  /** Asks for older items. Gives false where nothing could be loaded, and never fails. */
  onNearHistoryStart: () => Promise<boolean>;
  isLoadingOlderHistory: boolean;
  hasOlderHistory: boolean;
  /** Changes whenever older items have come; null where there is nothing to load from. */
  olderHistoryProgressKey: string | null;
}
