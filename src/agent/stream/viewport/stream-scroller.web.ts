import type { ReadingSpot } from "../kept-view";
import { isRow, ReadingPlace } from "./reading-place";
import { ScrollIntent } from "./scroll-intent";

/** So far above the end, in pixels, the newest rows still count as seen. */
const NEAR_END = 64;
/** So long after a press, in milliseconds, a row grows or shrinks because of it. */
const UNFOLDING = 300;
/** So far below the view's top a message comes to stand that was jumped to. */
const PROMPT_JUMP_TOP_INSET_PX = 8;
/** Rows that are drawn for the first time can be lower than expected, and leave room for others. */
const MOST_ROUNDS = 5;

interface Options {
  list: HTMLElement;
  /** Fills the list, and holds the rows. */
  content: HTMLElement;
  onRowHeight(itemId: string, height: number): void;
  /**
   * Draws the rows for a view that begins `top` below the start of the content. The rows in view are drawn before
   * this returns, and those around them soon after; for a jump, all of them before it returns. Gives whether other
   * rows than before are drawn now.
   */
  drawRows(top: number, viewHeight: number, isJump?: boolean): boolean;
  onNearEndChange(isNearEnd: boolean): void;
  /** Tells the item of the row that is being read. */
  onRead(itemId: string | null): void;
  /** Called whenever the view may have moved. */
  onMove(): void;
  /** Called when the reader leaves the end, and for each push against the top. */
  onReachUp(): void;
}

/**
 * Decides where a conversation's view stands. At the end it stays there, however the content grows or shrinks, until the
 * reader scrolls up; from then on, what is read stays where it is. Browsers tell new sizes after the layout and before
 * the paint, so nothing is ever seen out of place.
 */
export class StreamScroller {
  readonly #options: Options;
  readonly #list: HTMLElement;
  readonly #content: HTMLElement;
  readonly #place: ReadingPlace;
  readonly #sizes = new ResizeObserver((entries) => this.#noticeSizes(entries));
  readonly #changes = new MutationObserver(() => this.#noticeChange());
  /** The rows that are drawn, and how high they were last. */
  readonly #heights = new Map<Element, number>();
  /** Rows that would have become lower under the reader's eyes. */
  readonly #reserved = new Set<HTMLElement>();
  #listeners: AbortController | undefined;
  #intent: ScrollIntent | undefined;
  #isFollowing = true;
  /** What was unfolded reaches below the view. The end takes the view back once that has gone or is folded again. */
  #isPushedOff = false;
  #isNoticingSizes = false;
  /** Where the view stood when it was last looked at. */
  #top = 0;
  #width = 0;
  #viewHeight = 0;
  #contentHeight = 0;
  /** What the last look has found. */
  #seenTop = -1;
  #isNearEnd: boolean | undefined;
  #readItem: string | null | undefined;
  #spot: ReadingSpot | null = null;
  #pressed: { element: Element | undefined; row: Element; height: number; until: number } | undefined;

  constructor(options: Options) {
    this.#options = options;
    this.#list = options.list;
    this.#content = options.content;
    this.#place = new ReadingPlace(options.list, options.content);
  }

  /** To be called before the paint in which the conversation comes into sight. */
  resume(): void {
    this.#listeners = new AbortController();
    const { signal } = this.#listeners;
    const reachUp = () => {
      this.#isPushedOff = false;
      // A busy page reports a scroll so late that its cause can no longer be told.
      if (this.#isFollowing && this.#getDistance() > 1) this.leaveEnd();
      else if (this.#list.scrollTop <= 1) this.#options.onReachUp();
    };
    this.#intent = new ScrollIntent(this.#list, reachUp, signal);
    this.#list.addEventListener("scroll", () => this.#noticeScroll(), { signal, passive: true });
    for (const press of ["click", "keyup"])
      this.#list.addEventListener(press, ({ target }) => this.#noticePress(target), { signal, capture: true });
    // Not every browser keeps the place of a list that was hidden.
    if (!this.#isFollowing) this.#list.scrollTop = this.#top;
    this.#hold();
    this.#sizes.observe(this.#list);
    this.#sizes.observe(this.#content);
    this.#changes.observe(this.#content, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ["class", "style"],
    });
    this.watchRows();
  }

  /** For a conversation that is hidden or goes away. */
  pause(): void {
    this.#listeners?.abort();
    this.#listeners = undefined;
    this.#sizes.disconnect();
    this.#changes.disconnect();
    this.#heights.clear();
    this.#viewHeight = 0;
  }

  /** To be called whenever other rows are drawn. */
  watchRows(): void {
    if (!this.#listeners) return;
    if (this.#isNoticingSizes) {
      // Within this frame, the observer may not be able to report them any more.
      requestAnimationFrame(() => this.watchRows());
      return;
    }
    for (const row of this.#heights.keys()) {
      if (row.isConnected) continue;
      this.#sizes.unobserve(row);
      this.#heights.delete(row);
    }
    for (const row of this.#content.children) {
      if (!isRow(row) || this.#heights.has(row)) continue;
      this.#sizes.observe(row);
      this.#heights.set(row, 0);
    }
  }

  scrollToEnd(): void {
    this.#isFollowing = true;
    this.#pressed = undefined;
    this.#release(this.#reserved);
    this.#hold();
  }

  /** From now on the view stays where it is. */
  leaveEnd(): void {
    this.#isPushedOff = false;
    if (this.#isFollowing) {
      this.#isFollowing = false;
      this.#place.remember();
    }
    this.#options.onReachUp();
  }

  /** Where the view stood, and how high it was, when it was last looked at: nothing has to be laid out for it. */
  getView(): { top: number; viewHeight: number } {
    return { top: this.#top, viewHeight: this.#viewHeight };
  }

  /** Where the reader was last; null at the end. */
  getSpot(): ReadingSpot | null {
    return this.#isFollowing ? null : this.#spot;
  }

  /**
   * Brings a row so far below the top of the view. Where it isn't drawn yet, `estimatedTop` is about its place in the
   * content.
   */
  jumpTo(findRow: () => Element | null, estimatedTop: number, inset = PROMPT_JUMP_TOP_INSET_PX): void {
    if (this.#list.clientHeight === 0) return;
    this.#isFollowing = false;
    this.#isPushedOff = false;
    if (!findRow()) this.#scrollTo(estimatedTop);
    for (let round = 0; round < MOST_ROUNDS; round += 1) {
      const isChanged = this.#drawRows(this.#list.clientHeight, true);
      // With heights that are only estimated, the next round could take the row for one that is far away.
      for (const drawn of this.#content.children)
        if (isRow(drawn))
          this.#options.onRowHeight(drawn.dataset["historyRowId"]!, drawn.getBoundingClientRect().height);
      const row = findRow();
      if (!row) break;
      const distance = this.#getTop(row) - inset;
      if (!isChanged && Math.abs(distance) < 1) break;
      this.#scrollTo(this.#top + distance);
    }
    this.#look();
  }

  #noticeScroll(): void {
    const { scrollTop } = this.#list;
    // A view that follows its end scrolls with each line, and has been looked at by then.
    if (this.#isFollowing && scrollTop === this.#seenTop && this.#isAsSeen()) return;
    if (this.#isOutOfReach()) return;
    const distance = this.#getDistance();
    if (this.#isFollowing) {
      if (scrollTop < this.#top && distance > 1 && (this.#intent?.isUpward() || this.#isSearched())) this.leaveEnd();
    } else if (scrollTop > this.#top && distance <= 1) this.#isFollowing = true;
    this.#top = scrollTop;
    if (this.#reserved.size > 0) {
      const seen = new Set(this.#isFollowing ? [] : this.#place.getSeenRows());
      this.#release([...this.#reserved].filter((row) => !seen.has(row)));
    }
    // Rows may have come in since the last paint, so the view is held where it belongs. One that follows the end is
    // put back there unless the reader has led it away: a form that takes the focus scrolls too, and so do browsers
    // by themselves while rows change their size.
    if (!this.#isFollowing || distance > 1) this.#hold();
    this.#look();
  }

  /**
   * Whether the browser's own text search has scrolled the view away from the end. The search bar has the keyboard
   * focus then, and the page has none. Two other things can scroll a page without focus, and are ruled out here: a
   * field in it that takes the focus, and content that has changed its size.
   */
  #isSearched(): boolean {
    return !this.#isPageUsed() && this.#list.scrollHeight === this.#contentHeight;
  }

  #isPageUsed(): boolean {
    return document.hasFocus() || this.#list.contains(document.activeElement);
  }

  /**
   * Whatever has changed in the content may have moved the rows. The view goes to its place at once: a press before the
   * next paint would meet something else than the reader sees.
   */
  #noticeChange(): void {
    if (this.#isOutOfReach()) return;
    // Which rows are under the reader's eyes has to be asked before the view moves.
    if (!this.#isFollowing && this.#content.clientWidth === this.#width)
      for (const [row, before] of this.#heights) {
        const { height } = row.getBoundingClientRect();
        if (isRow(row) && row.isConnected && height < before - 1) this.#noticeHeight(row, height, false);
      }
    // If the reader has scrolled by now, that goes first. A view at its end also moves when the content gets lower: it
    // is still at the end then, and whatever comes next would seem to have been scrolled away from.
    const isFree = this.#isPageUsed() && !this.#intent?.isUpward();
    const isAtEnd = this.#isFollowing && (isFree || this.#getDistance() <= 1);
    if (isAtEnd || this.#list.scrollTop === this.#top) this.#hold();
  }

  #noticeSizes(entries: ResizeObserverEntry[]): void {
    if (this.#list.clientHeight === 0) return;
    this.#isNoticingSizes = true;
    const isRewrapped = this.#content.clientWidth !== this.#width;
    this.#width = this.#content.clientWidth;
    for (const { target, borderBoxSize } of entries)
      if (isRow(target)) this.#noticeHeight(target, borderBoxSize[0]!.blockSize, isRewrapped);
    const pressed = this.#getPressed();
    if (this.#isFollowing && pressed && !isRow(pressed.row) && pressed.row.clientHeight !== pressed.height)
      this.#makeWay();
    else if (this.#isPushedOff && this.#getDistance() <= 1) {
      this.#isPushedOff = false;
      this.#isFollowing = true;
      this.#pressed = undefined;
    }
    if (isRewrapped) this.#release(this.#reserved);
    if (!this.#isOutOfReach()) {
      this.#hold();
      for (let round = 0; this.#look() && round < MOST_ROUNDS; round += 1) this.#hold();
    }
    this.#isNoticingSizes = false;
  }

  #noticeHeight(row: HTMLElement, height: number, isRewrapped: boolean): void {
    const before = this.#heights.get(row) ?? 0;
    this.#heights.set(row, height);
    this.#options.onRowHeight(row.dataset["historyRowId"]!, height);
    if (isRewrapped || before === 0) return;
    if (this.#getPressed()?.row === row) {
      // What the reader unfolds stays under the pointer, and what stands below it gives way.
      if (this.#isFollowing) this.#makeWay();
    } else if (height < before - 1 && !this.#isFollowing && this.#place.getSeenRows().includes(row)) {
      row.style.minHeight = `${before}px`;
      this.#reserved.add(row);
    }
  }

  /** Something was unfolded at the end. */
  #makeWay(): void {
    this.#isFollowing = this.#getDistance() <= 1;
    this.#isPushedOff = !this.#isFollowing;
  }

  #noticePress(target: EventTarget | null): void {
    const pressed = target instanceof Element ? target.closest("[aria-expanded]") : null;
    const row = pressed && [...this.#content.children].find((child) => child.contains(pressed));
    if (!row) return;
    // A question of the agent stands below all rows. When something in it unfolds, the rows stay where they are and
    // the question grows downwards.
    const element = isRow(row) ? pressed : undefined;
    this.#pressed = { element, row, height: row.clientHeight, until: performance.now() + UNFOLDING };
    this.#place.remember(0, element);
  }

  #getPressed() {
    return this.#pressed && performance.now() < this.#pressed.until ? this.#pressed : undefined;
  }

  /** Brings the view back to where it belongs after something has changed its place or size. */
  #hold(): void {
    // What was just unfolded may lead away from the end, which shows once its new size is known.
    if (this.#isFollowing && this.#getPressed() && !this.#isNoticingSizes) return;
    if (this.#isFollowing) return this.#scrollTo(this.#list.scrollHeight);
    const { scrollTop } = this.#list;
    const shift = this.#place.getShift();
    if (Math.abs(shift) < 0.01) return;
    this.#scrollTo(scrollTop + shift);
    this.#place.remember(shift - (this.#top - scrollTop), this.#getPressed()?.element);
  }

  #isAsSeen(): boolean {
    const { scrollHeight, clientHeight } = this.#list;
    return scrollHeight === this.#contentHeight && clientHeight === this.#viewHeight;
  }

  /** Tells what is seen now. Gives whether other rows are drawn than before. */
  #look(): boolean {
    this.#seenTop = this.#top;
    this.#viewHeight = this.#list.clientHeight;
    this.#contentHeight = this.#list.scrollHeight;
    const [read] = this.#isFollowing ? this.#place.getSeenRows() : this.#place.remember(0, this.#getPressed()?.element);
    const isNearEnd = this.#getDistance() <= NEAR_END;
    if (isNearEnd !== this.#isNearEnd) this.#options.onNearEndChange((this.#isNearEnd = isNearEnd));
    const readItem = read?.dataset["historyRowId"] ?? null;
    this.#spot = read && readItem ? { itemId: readItem, top: this.#getTop(read) } : null;
    if (readItem !== this.#readItem) this.#options.onRead((this.#readItem = readItem));
    this.#options.onMove();
    return this.#drawRows(this.#viewHeight);
  }

  #drawRows(viewHeight: number, isJump = false): boolean {
    return this.#options.drawRows(this.#top, viewHeight, isJump);
  }

  #release(rows: Iterable<HTMLElement>): void {
    for (const row of rows) {
      row.style.minHeight = "";
      this.#reserved.delete(row);
    }
  }

  /** Nothing may be written while the list is hidden, or bounces past one of its ends. */
  #isOutOfReach(): boolean {
    return this.#list.clientHeight === 0 || this.#list.scrollTop < 0 || this.#getDistance() < -2;
  }

  #getTop(row: Element): number {
    return row.getBoundingClientRect().top - this.#list.getBoundingClientRect().top;
  }

  #getDistance(): number {
    const { scrollHeight, clientHeight, scrollTop } = this.#list;
    return scrollHeight - clientHeight - scrollTop;
  }

  #scrollTo(top: number): void {
    this.#list.scrollTop = top;
    this.#top = this.#list.scrollTop;
  }
}
