/** An unbroken part of an agent's timeline, by its sequence numbers, both ends included. */
export interface TimelineSpan {
  startSeq: number;
  endSeq: number;
}

/** What the app holds of an agent's timeline. The next live event is expected right after `endSeq`. */
export interface TimelineRange extends TimelineSpan {
  /** Sequence numbers compare only within one epoch of the timeline. */
  epoch: string;
  /** Further parts, apart from the main one and in ascending order; never an empty list. */
  retainedRanges?: (TimelineSpan & {
    /** Whether the daemon had entries before this part when it was fetched. */
    hasOlder?: boolean;
  })[];
}

/** After which to go on fetching. */
export interface TimelineCatchUpCursor {
  epoch: string;
  endSeq: number;
}

/** What follows from an event or a page beyond the state itself. */
export interface TimelineSideEffect {
  type: "catch_up";
  cursor: TimelineCatchUpCursor;
}
