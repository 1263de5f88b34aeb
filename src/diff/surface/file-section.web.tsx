import { memo, useLayoutEffect, useRef, type CSSProperties } from "react";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import type { DiffDocumentFile } from "../model/diff-document";
import type { DiffFileBody } from "../model/file-body";
import { FileHeader, type FileHeaderProps } from "../file-header/file-header";
import { StillFileHeader } from "../file-header/still-file-header";
import type { ReviewActions } from "../reviews/review-actions";
import type { PaintedBodies } from "./painted-bodies";
import { ReviewThreads } from "./review-threads";

interface Props {
  place: DiffDocumentFile;
  bodies: PaintedBodies;
  header: Omit<FileHeaderProps, "file" | "bodyVisible">;
  isSelected: boolean;
  /** True in the first frame, which people wait for: a simpler header is drawn then. */
  isStill: boolean;
  /** Only for a file that has something to show of them. */
  reviewActions: ReviewActions | undefined;
}

/** One file of the document: its header, which stays in view for as long as its lines are, and its lines. */
export const FileSection = memo(function FileSection(props: Props) {
  const { place, bodies, header, isSelected, isStill, reviewActions } = props;
  const { file, top, bottom, body, isCollapsed, fileIndex } = place;
  return (
    <div data-diff-file={fileIndex} style={{ ...styles.section, top, height: bottom - top }}>
      <div style={styles.header}>
        {isStill ? (
          <StillFileHeader file={file} />
        ) : (
          <FileHeader
            {...header}
            file={file}
            bodyVisible={!isCollapsed}
            isSelected={isSelected}
            testID={`diff-file-${fileIndex}`}
          />
        )}
      </div>
      {body && <FileBody place={place} body={body} bodies={bodies} reviewActions={reviewActions} />}
    </div>
  );
});

interface BodyProps extends Pick<Props, "place" | "bodies" | "reviewActions"> {
  body: DiffFileBody;
}

function FileBody({ place, body, bodies, reviewActions }: BodyProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const ground = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLPreElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const { height, contentWidth, gutterWidth, look } = body;
  const { path, fileIndex } = place;
  const isWide = contentWidth > look.viewportWidth;
  const hasFinePointer = useHasFinePointer();

  useLayoutEffect(() => {
    bodies.show(place, { scroller: scroller.current!, ground: ground.current!, text: text.current! });
  }, [bodies, place]);
  useLayoutEffect(() => {
    const elements = { scroller: scroller.current!, ground: ground.current!, text: text.current! };
    return () => bodies.hide(path, elements);
  }, [bodies, path]);

  return (
    <>
      <div
        ref={scroller}
        data-testid={`diff-file-${fileIndex}-body`}
        style={{ ...styles.scroller, height, overflowX: isWide ? "auto" : "clip" }}
        onScroll={() => {
          follow(scroller.current, bar.current);
          bodies.paint();
        }}
      >
        <div style={{ width: contentWidth, height }}>
          <div
            ref={ground}
            data-diff-lines
            style={{ ...styles.ground, position: isWide ? "sticky" : "relative", width: look.viewportWidth, height }}
          >
            <pre ref={text} style={styles.text} />
            {reviewActions && <ReviewThreads body={body} reviewActions={reviewActions} />}
          </div>
        </div>
      </div>
      {isWide && hasFinePointer && (
        // A scroll bar for long lines. The body's own one would lie at the end of the file, out of sight. This one
        // lies over the last line, but not over its number, where comments begin. Fingers need no bar: they move the
        // lines themselves, and a tap anywhere on a line begins a comment.
        <div
          ref={bar}
          aria-hidden
          tabIndex={-1}
          style={{ ...styles.bar, marginLeft: gutterWidth }}
          onScroll={() => follow(bar.current, scroller.current)}
        >
          <div style={{ width: contentWidth - gutterWidth, height: 1 }} />
        </div>
      )}
    </>
  );
}

function follow(from: HTMLElement | null, to: HTMLElement | null): void {
  if (from && to && from.scrollLeft !== to.scrollLeft) to.scrollLeft = from.scrollLeft;
}

const BAR_HEIGHT = 10;

const styles = {
  section: { position: "absolute", left: 0, right: 0, contain: "layout style" },
  // The room that its button has for fingers would lie over the lines beside it.
  header: { position: "sticky", top: 0, zIndex: 2, overflow: "clip", overflowClipMargin: 2, userSelect: "none" },
  scroller: { overflowY: "clip", scrollbarWidth: "none" },
  // What is painted has a selection of its own.
  ground: { left: 0, overflow: "clip", cursor: "text", userSelect: "none" },
  // There for screen readers, and where the lines are.
  text: { position: "absolute", margin: 0, width: 1, height: 1, overflow: "hidden", clipPath: "inset(50%)" },
  bar: {
    position: "sticky",
    bottom: 0,
    height: BAR_HEIGHT,
    marginTop: -BAR_HEIGHT,
    zIndex: 1,
    overflowX: "auto",
    overflowY: "hidden",
    scrollbarWidth: "thin",
    outline: "none",
  },
} satisfies Record<string, CSSProperties>;
