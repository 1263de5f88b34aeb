import { useLayoutEffect, useRef } from "react";
import type { ScrollViewInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/** So close to the end, whoever scrolls down wants to be there. */
const NEAR = 40;
/** So long after a press, in milliseconds, the list grows because of it. */
const UNFOLDING = 300;
/** The button and the first item may change when earlier ones come. */
const KEPT = 2;

/** Keeps a list at its end while it grows, unless the person has scrolled up from there or opens something in it. */
export function useFollowEnd() {
  const ref = useRef<ScrollViewInstance>(null);
  const follower = useRef<EndFollower>(null);
  useLayoutEffect(() => {
    const list = new EndFollower(domElement(ref.current)!);
    follower.current = list;
    return () => list.stop();
  }, []);
  return {
    list: { ref },
    scrollToEnd: () => follower.current?.scrollToEnd(),
    /** For when something comes in above what is read. */
    keepPlace: () => follower.current?.keepPlace(),
  };
}

class EndFollower {
  readonly #list: HTMLElement;
  readonly #listeners = new AbortController();
  /** Browsers tell new sizes before they paint them: the end is never seen out of its place. */
  readonly #sizes = new ResizeObserver(() => this.#follow());
  #isFollowing = false;
  #top = 0;
  #pressedAt = -Infinity;
  /** What stays where it is while something comes in above it, until the person scrolls. */
  #kept: { element: Element; top: number } | undefined;

  constructor(list: HTMLElement) {
    this.#list = list;
    const { signal } = this.#listeners;
    list.addEventListener("scroll", () => this.#noticeScroll(), { signal });
    for (const press of ["click", "keyup"])
      list.addEventListener(press, ({ target }) => this.#noticePress(target as Element), { signal, capture: true });
    this.#sizes.observe(list);
    this.#sizes.observe(list.firstElementChild!);
    this.#setFollowing(true);
  }

  scrollToEnd(): void {
    this.#kept = undefined;
    this.#pressedAt = -Infinity;
    this.#setFollowing(true);
    this.#list.scrollTop = this.#list.scrollHeight;
    this.#top = this.#list.scrollTop;
  }

  keepPlace(): void {
    const element = this.#list.firstElementChild!.children[KEPT];
    this.#kept = element && { element, top: element.getBoundingClientRect().top };
  }

  stop(): void {
    this.#listeners.abort();
    this.#sizes.disconnect();
  }

  #follow(): void {
    if (this.#kept?.element.isConnected) {
      this.#list.scrollTop += this.#kept.element.getBoundingClientRect().top - this.#kept.top;
      this.#top = this.#list.scrollTop;
      return;
    }
    // What was pressed stays where it is while it unfolds.
    if (performance.now() - this.#pressedAt < UNFOLDING) this.#setFollowing(this.#distance() < 1);
    else if (this.#isFollowing) this.scrollToEnd();
  }

  #noticeScroll(): void {
    const { scrollTop, clientHeight } = this.#list;
    // Then it was the follower, or the list has been hidden.
    if (scrollTop === this.#top || clientHeight === 0) return;
    this.#kept = undefined;
    this.#setFollowing(this.#distance() < (scrollTop < this.#top ? 1 : NEAR));
    this.#top = scrollTop;
  }

  #setFollowing(isFollowing: boolean): void {
    if (isFollowing === this.#isFollowing) return;
    this.#isFollowing = isFollowing;
    // Browsers that hold on to the text in view scroll by themselves, which would look like the person's wish.
    this.#list.style.overflowAnchor = isFollowing ? "none" : "auto";
  }

  #noticePress(target: Element): void {
    if (target.closest("[aria-expanded]")) this.#pressedAt = performance.now();
  }

  #distance(): number {
    const { scrollHeight, clientHeight, scrollTop } = this.#list;
    return scrollHeight - clientHeight - scrollTop;
  }
}
