import { useEffect, useRef, useState, type CSSProperties, type RefObject } from "react";
import { useUnistyles } from "react-native-unistyles";
import { useStableEvent } from "@/ui/use-stable-event";
import { getThumbGeometry } from "./overlay-scrollbar-geometry";

/** As wide as the part that can be taken hold of. What is seen of it is narrower. */
const WIDTH = 12;

interface Props {
  list: RefObject<HTMLElement | null>;
  /** Called when the thumb is first drawn upwards, once for each time that it is taken hold of. */
  onUserScrollUp: () => void;
}

/**
 * A scroll bar that lies over the right edge of a list and takes no room from it. Stands beside the list, which hides its
 * own, in a box that both fill.
 */
export function DomOverlayScrollbar({ list, onUserScrollUp }: Props) {
  const { colors } = useUnistyles().theme;
  const thumb = useRef<HTMLDivElement>(null);
  const [isHovered, setHovered] = useState(false);
  const [isDragged, setDragged] = useState(false);
  const isLit = isHovered || isDragged;

  useEffect(() => {
    const element = list.current!;
    const follower = new ThumbFollower(thumb.current!, element);
    const sizes = new ResizeObserver(() => follower.noticeSizes());
    sizes.observe(element);
    sizes.observe(element.firstElementChild!);
    return () => {
      sizes.disconnect();
      follower.end();
    };
  }, [list]);

  const drag = useStableEvent((startY: number, signal: AbortSignal) => {
    const element = list.current!;
    const start = element.scrollTop;
    const { scrollPerPixel = 0 } = getThumbGeometry(getMetrics(element)) ?? {};
    let hasGoneUp = false;
    const move = ({ clientY }: PointerEvent) => {
      const before = element.scrollTop;
      const top = start + (clientY - startY) * scrollPerPixel;
      if (top < before && !hasGoneUp) {
        hasGoneUp = true;
        onUserScrollUp();
      }
      element.scrollTop = top;
    };
    window.addEventListener("pointermove", move, { signal });
  });
  const takeHold = (startY: number) => {
    const dragging = new AbortController();
    const { signal } = dragging;
    setDragged(true);
    drag(startY, signal);
    const letGo = () => {
      dragging.abort();
      setDragged(false);
    };
    for (const end of ["pointerup", "pointercancel", "blur"]) window.addEventListener(end, letGo, { signal });
  };

  return (
    <div
      ref={thumb}
      aria-hidden
      style={{ ...styles.thumb, cursor: isDragged ? "grabbing" : "grab" }}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onPointerDown={(event) => {
        // Nothing is selected, and the field keeps the focus.
        event.preventDefault();
        takeHold(event.clientY);
      }}
      onWheel={({ deltaY }) => {
        if (deltaY < 0) onUserScrollUp();
        list.current?.scrollBy(0, deltaY);
      }}
    >
      <div
        style={{
          ...styles.bar,
          backgroundColor: isLit ? colors.foregroundMuted : colors.foregroundExtraMuted,
          opacity: isLit ? 1 : 0.4,
        }}
      />
    </div>
  );
}

function getMetrics({ scrollTop, clientHeight, scrollHeight }: HTMLElement) {
  return { offset: scrollTop, viewportSize: clientHeight, contentSize: scrollHeight };
}

/**
 * Keeps the thumb where the list is. Browsers that can tie an animation to a list move it by themselves: then scrolling
 * costs the page neither a script nor a look at how its layers lie over each other, which any other move asks for.
 */
class ThumbFollower {
  readonly #thumb: HTMLElement;
  readonly #list: HTMLElement;
  readonly #timeline: AnimationTimeline | undefined;
  readonly #place = () => this.#move(getThumbGeometry(getMetrics(this.#list))?.offset ?? 0);
  #animation: Animation | undefined;
  #way = -1;

  constructor(thumb: HTMLElement, list: HTMLElement) {
    this.#thumb = thumb;
    this.#list = list;
    if ("ScrollTimeline" in globalThis) this.#timeline = new ScrollTimeline({ source: list });
    else list.addEventListener("scroll", this.#place, { passive: true });
  }

  noticeSizes(): void {
    const { style } = this.#thumb;
    const geometry = getThumbGeometry(getMetrics(this.#list));
    style.visibility = geometry ? "visible" : "hidden";
    if (!geometry) return;
    const size = Math.round(geometry.size);
    style.height = `${size}px`;
    if (this.#timeline) this.#animate(this.#list.clientHeight - size, this.#timeline);
    else this.#move(geometry.offset);
  }

  end(): void {
    this.#animation?.cancel();
    this.#list.removeEventListener("scroll", this.#place);
  }

  #animate(way: number, timeline: AnimationTimeline): void {
    if (way === this.#way) return;
    this.#way = way;
    this.#animation?.cancel();
    const transform = ["translateY(0)", `translateY(${way}px)`];
    this.#animation = this.#thumb.animate({ transform }, { timeline, fill: "both" });
  }

  #move(offset: number): void {
    this.#thumb.style.transform = `translateY(${offset}px)`;
  }
}

const styles = {
  thumb: {
    position: "absolute",
    top: 0,
    right: 0,
    width: WIDTH,
    visibility: "hidden",
    willChange: "transform",
    touchAction: "none",
    userSelect: "none",
  },
  bar: { height: "100%", width: 4, margin: "0 auto", borderRadius: 2 },
} satisfies Record<string, CSSProperties>;
