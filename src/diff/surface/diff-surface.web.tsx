import { useEffect, useLayoutEffect, useRef, useState, type CSSProperties } from "react";
import { useTranslation } from "react-i18next";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";
import { findFilesInBand } from "../model/places";
import { hasReviews } from "../reviews/inline-review-thread-state";
import { AddCommentMark } from "./add-comment-mark";
import { useDevicePixelRatio } from "./device-pixel-ratio";
import { CopyOffer } from "./copy-offer";
import type { DiffSurfaceProps } from "./diff-surface-props";
import { FileSection } from "./file-section";
import { findShownFiles } from "./find-shown-files";
import { PaintedBodies } from "./painted-bodies";
import { HomelessReviews } from "./review-threads";
import { TextSelection, type SelectedPlace } from "./text-selection";
import { useCodeMeasurer } from "./use-code-measurer";
import { resolveDiffTypography, useDiffModel } from "./use-diff-model";
import { useFocusRequest } from "./use-focus-request";
import { useHeaderProps } from "./use-header-props";

/** After so many milliseconds without scrolling, screen readers get the lines in view. */
const REST_MS = 200;

/** From when a frame is drawn until it is surely on the screen. */
const SHOWN_MS = 50;
/** So many views are painted above and below the one that is seen. */
const AHEAD = 1;

interface Painting {
  bodies: PaintedBodies;
  selection: TextSelection;
}

/** A diff as one long document in a page. React draws the files' headers; the lines are painted. */
export function DiffSurface(props: DiffSurfaceProps) {
  const { palette, displayPreferences, mode, keptPlace, contentInsetBottom = 0 } = props;
  const { t } = useTranslation();
  const view = useRef<HTMLDivElement>(null);
  const viewport = useViewport(view);
  const scale = useDevicePixelRatio();
  const reviewActions = mode.kind === "working" ? mode.reviewActions : undefined;

  const typography = resolveDiffTypography(displayPreferences);
  const model = useDiffModel(props, viewport.width, typography, useCodeMeasurer(typography));

  const [painting, setPainting] = useState<Painting | null>(null);
  const [selectedPlace, setSelectedPlace] = useState<SelectedPlace | null>(null);
  useLayoutEffect(() => {
    const bodies = new PaintedBodies(view.current!);
    const selection = new TextSelection(view.current!, bodies, setSelectedPlace);
    setPainting({ bodies, selection });
    return () => selection.dispose();
  }, []);

  const [windowTop, setWindowTop] = useState(0);
  // The first frame has what can be seen. What is around it, and what headers can do, follows once that is on the screen.
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setTimeout(() => setOpen(true), SHOWN_MS));
    return () => cancelAnimationFrame(frame);
  }, []);
  const findFiles = (top: number) =>
    isOpen ? findShownFiles(model, top, viewport.height) : findFilesInBand(model, top, top + viewport.height);
  const shown = findFiles(windowTop);
  const isActive = useRetainedPanelActive();
  const follow = useStableEvent(() => {
    const { scrollTop, clientHeight } = view.current!;
    if (!painting || clientHeight === 0) return;
    keptPlace.scrollTo(scrollTop);
    painting.bodies.paint(isOpen ? clientHeight * AHEAD : 0);
    const step = Math.max(1, viewport.height / 2);
    const top = Math.floor(Math.max(0, scrollTop) / step) * step;
    // Within a long file nothing is drawn anew, however far one scrolls.
    const next = findFiles(top);
    if (next[0] !== shown[0] || next[1] !== shown[1]) setWindowTop(top);
  });

  useLayoutEffect(() => {
    const element = view.current!;
    const isHidden = !isActive && element.clientHeight === 0;
    if (isHidden) keptPlace.hide();
    if (!painting || isHidden || viewport.width === 0) return;
    const { bodies, selection } = painting;
    const { scrollTop, clientHeight: height } = element;
    const top = keptPlace.show(model, { scrollTop, height }, reviewActions);
    if (Math.abs(top - scrollTop) > 0.5) element.scrollTop = top;
    keptPlace.arriveAt(element.scrollTop);
    bodies.setLook(model, palette, scale);
    selection.update(model, reviewActions?.onStartComment);
  }, [painting, model, palette, scale, reviewActions, isActive, keptPlace, viewport.width]);
  useLayoutEffect(() => () => keptPlace.hide(), [keptPlace]);
  // With each drawing something may have come into view.
  useLayoutEffect(follow);
  useFocusRequest(props, model, (top) => {
    view.current!.scrollTop = top;
    follow();
  });

  const describe = useStableEvent(() => isOpen && painting?.bodies.describe());
  useEffect(() => {
    const element = view.current!;
    let scrolledAt = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    function rest(): void {
      const remaining = scrolledAt + REST_MS - performance.now();
      timer = remaining > 0 ? setTimeout(rest, remaining) : undefined;
      if (!timer) describe();
    }
    // Not through React, which would do some work of its own for each of these events: they come with every frame.
    const scroll = () => {
      follow();
      scrolledAt = performance.now();
      timer ??= setTimeout(rest, REST_MS);
    };
    element.addEventListener("scroll", scroll, { passive: true });
    return () => {
      element.removeEventListener("scroll", scroll);
      clearTimeout(timer);
    };
  }, [describe, follow]);
  useEffect(() => void describe());

  const [focusedPath, setFocusedPath] = useState<string>();
  const header = useHeaderProps(props);
  const places = model.files.filter(
    ({ path }, index) => (index >= shown[0] && index < shown[1]) || path === focusedPath,
  );
  return (
    <div
      ref={view}
      data-testid="git-diff-scroll"
      role="region"
      aria-label={t("workspace.tabs.actions.changes")}
      aria-description={reviewActions && `${t("review.comment.add")}: Enter`}
      // So that the keys scroll it.
      tabIndex={0}
      // What comes into view, as a comment does that is written, stays clear of what lies over the lower edge.
      style={{ ...styles.view, backgroundColor: palette.surface, scrollPaddingBottom: contentInsetBottom }}
      onFocus={({ target }) => {
        const index = target.closest<HTMLElement>("[data-diff-file]")?.dataset["diffFile"];
        setFocusedPath(index && model.files[Number(index)]?.path);
      }}
    >
      <div style={{ ...styles.content, height: model.height + contentInsetBottom }}>
        {painting &&
          places.map((place) => (
            <FileSection
              key={place.path}
              place={place}
              bodies={painting.bodies}
              header={header}
              isSelected={place.path === props.selectedPath}
              isStill={!isOpen}
              reviewActions={reviewActions && hasReviews(reviewActions, place.path) ? reviewActions : undefined}
            />
          ))}
        {reviewActions && <HomelessReviews model={model} reviewActions={reviewActions} />}
        {painting && selectedPlace && <CopyOffer place={selectedPlace} selection={painting.selection} />}
        {painting && reviewActions && (
          <AddCommentMark view={view} selection={painting.selection} onStartComment={reviewActions.onStartComment} />
        )}
      </div>
    </div>
  );
}

/** Never nothing, once it was something: a hidden panel has no size, and keeps its document. */
function useViewport(view: React.RefObject<HTMLElement | null>): { width: number; height: number } {
  const [viewport, setViewport] = useState({ width: 0, height: 0 });
  useLayoutEffect(() => {
    const element = view.current!;
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = element;
      if (width > 0 && height > 0)
        setViewport((before) => (before.width === width && before.height === height ? before : { width, height }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [view]);
  return viewport;
}

const styles = {
  view: {
    position: "absolute",
    inset: 0,
    overflowX: "hidden",
    overflowY: "auto",
    // Files keep their place by their lines, which the browser does not know.
    overflowAnchor: "none",
    outlineOffset: -2,
    isolation: "isolate",
  },
  // Below the view's ring, which it would cover.
  content: { position: "relative", zIndex: -1, minHeight: "100%", overflow: "clip" },
} satisfies Record<string, CSSProperties>;
