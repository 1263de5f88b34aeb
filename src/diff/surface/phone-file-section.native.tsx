/*
 * Draws one file of the diff natively: a header that is moved along as the document scrolls, and
 * below it the lines, recorded as Skia pictures in bands. React decides which bands exist and
 * which stretch of code they hold, while the shared values `scrollTop` and `offset` move what is
 * already drawn without a render. Sideways, an empty scroller over the lines writes `offset` and
 * the bands read it. When it crosses into another view's width, a new `column` goes back to React
 * and the code is recorded again.
 */
import { Canvas, Group, Picture, rect } from "@shopify/react-native-skia";
import { memo, useEffect, useLayoutEffect, useState } from "react";
import { View } from "react-native";
import Animated, {
  useAnimatedReaction,
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  type SharedValue,
} from "react-native-reanimated";
import { StyleSheet } from "react-native-unistyles";
import { scheduleOnRN } from "react-native-worklets";
import { DIFF_FILE_HEADER_HEIGHT } from "@/ui/diff-stat/diff-file-header";
import { useHorizontalScrollReports } from "@/ui/horizontal-scroll";
import { FileHeader, type FileHeaderProps } from "../file-header/file-header";
import { describeRows } from "../model/describe-rows";
import type { DiffDocumentFile } from "../model/diff-document";
import type { DiffFileBody } from "../model/file-body";
import { rowsInBand } from "../model/places";
import type { DiffPalette } from "../painting/diff-palette";
import { getCodeArea, paintBackgrounds, paintCode, paintGutters, type CodeColumn } from "../painting/paint-diff";
import { recordPicture, type SkiaPen } from "../painting/skia-pen";
import type { ReviewActions } from "../reviews/review-actions";
import { findSlabs, type DiffSlab } from "./find-slabs";
import { ReviewThreads } from "./review-threads";

interface Look {
  palette: DiffPalette;
  pen: SkiaPen;
}

interface Props extends Look {
  place: DiffDocumentFile;
  header: Omit<FileHeaderProps, "file" | "bodyVisible">;
  isSelected: boolean;
  reviewActions: ReviewActions | undefined;
  scrollTop: SharedValue<number>;
  /**
   * In the document, like `scrollTop`, but a plain number: a change of it renders the file again
   * and so picks other bands.
   */
  windowTop: number;
  viewportHeight: number;
  /** How far each file is scrolled sideways, by its path. */
  offsets: Map<string, SharedValue<number>>;
}

/** One file of the document: its header, which stays in view for as long as its lines are, and its lines. */
export const FileSection = memo(function FileSection(props: Props) {
  const { place, header, isSelected, scrollTop } = props;
  const { file, top, bottom, body, isCollapsed, fileIndex } = place;
  // Pushes the header down by as much as the file's top has scrolled out, but not past the
  // section's end. With top 1000, bottom 1500 and a header 40 high, a scrollTop of 1200 moves it
  // by 200, and 1480 by 460, the limit.
  const pinned = useAnimatedStyle(() => {
    const farthest = Math.max(0, bottom - DIFF_FILE_HEADER_HEIGHT - top);
    return { transform: [{ translateY: Math.min(Math.max(0, scrollTop.get() - top), farthest) }] };
  }, [top, bottom, scrollTop]);
  return (
    <View style={[styles.section, { top, height: bottom - top }]}>
      {body && <FileBody {...props} body={body} />}
      <Animated.View style={[styles.header, pinned]}>
        <FileHeader
          {...header}
          file={file}
          bodyVisible={!isCollapsed}
          isSelected={isSelected}
          testID={`diff-file-${fileIndex}`}
        />
      </Animated.View>
    </View>
  );
});

function FileBody({ body, place, palette, pen, reviewActions, offsets, ...view }: Props & { body: DiffFileBody }) {
  const { path, bodyTop, fileIndex } = place;
  const { viewportWidth } = body.look;
  const farthest = body.contentWidth - viewportWidth;
  // Read once, on mount: where an earlier mount left this path, or 0 for a new one. It is capped
  // because the lines may be narrower by now.
  const [start] = useState(() => Math.min(farthest, offsets.get(path)?.get() ?? 0));
  const offset = useSharedValue(start);
  // Lines get shorter, or wrap, and would lie out of sight.
  useLayoutEffect(() => {
    if (offset.get() > farthest) offset.set(farthest);
  }, [offset, farthest]);
  // The code is painted a view farther than it can be seen, and anew when the finger has come so far.
  const [column, setColumn] = useState(Math.floor(start / viewportWidth));
  // The reaction runs on the UI thread, so the state setter has to be scheduled over to React's.
  // It goes there only when the whole number changes: with a view 400 wide, moving from 390 to 410
  // turns column 0 into 1. A scroller pulled below 0 stays in column 0.
  useAnimatedReaction(
    () => Math.floor(Math.max(0, offset.get()) / viewportWidth),
    (next, before) => {
      if (next !== before) scheduleOnRN(setColumn, next);
    },
    [viewportWidth],
  );
  // The offset outlives this view, so that the file comes back as it was left.
  useEffect(() => void offsets.set(path, offset), [offsets, path, offset]);
  // Later children lie on top: the scroller gets the touches over the bands, which take none, and
  // the review threads lie over the scroller so that they can be touched themselves.
  return (
    <View testID={`diff-file-${fileIndex}-body`} style={[styles.body, { height: body.height }]}>
      {findSlabs(body.height, view.windowTop - bodyTop, view.viewportHeight).map((slab) => (
        <Slab key={slab.index} slab={slab} body={body} palette={palette} pen={pen} column={column} offset={offset} />
      ))}
      {farthest > 0 && <SidewaysScroller width={body.contentWidth} height={body.height} offset={offset} />}
      {reviewActions && <ReviewThreads body={body} reviewActions={reviewActions} />}
    </View>
  );
}

interface ScrollerProps {
  width: number;
  height: number;
  offset: SharedValue<number>;
}

/** Lies over the lines, and only tells how far they are to be moved. */
function SidewaysScroller({ width, height, offset }: ScrollerProps) {
  // Only the starting place. From then on the scroller leads and `offset` follows it on the UI
  // thread, so a later render must not hand it a new `contentOffset`.
  const [start] = useState(() => offset.get());
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => offset.set(contentOffset.x));
  return (
    <Animated.ScrollView
      horizontal
      nestedScrollEnabled
      bounces={false}
      overScrollMode="never"
      scrollEventThrottle={16}
      contentOffset={{ x: start, y: 0 }}
      onScroll={onScroll}
      {...useHorizontalScrollReports(start)}
      style={styles.sideways}
    >
      <View style={{ width, height }} />
    </Animated.ScrollView>
  );
}

interface SlabProps extends Look {
  slab: DiffSlab;
  body: DiffFileBody;
  /** How many views the code is scrolled to the left. */
  column: number;
  offset: SharedValue<number>;
}

/** A band of lines: their grounds, the code, which moves sideways by itself, and the numbers over it. */
const Slab = memo(function Slab({ slab: { top, height }, body, palette, pen, column, offset }: SlabProps) {
  const { viewportWidth, layout } = body.look;
  // Scrolling right by 30 draws the code 30 farther left. The pictures themselves stay as
  // recorded.
  const moved = useDerivedValue(() => [{ translateX: -offset.get() }], [offset]);
  const columns: CodeColumn[] = layout === "split" ? ["unified", "left", "right"] : ["unified"];
  const size = { width: viewportWidth, height };
  return (
    <View
      accessible
      aria-label={describeRows(rowsInBand(body, top, top + height))}
      pointerEvents="none"
      style={[styles.slab, { top, height }]}
    >
      <Canvas style={styles.canvas}>
        <Picture
          picture={recordPicture(pen, size, (canvas) => paintBackgrounds({ canvas, palette, body, top, height }))}
        />
        {columns.map((each) => {
          const { x, width } = getCodeArea(body, each);
          // Three views of code, with the current one in the middle. In a view 400 wide, column 2
          // records 400 to 1600, while its offsets, 800 up to 1200, show no more than 800 to 1600.
          // The view to the left is there for when the finger turns back, before the next
          // recording arrives.
          const [from, to] = [(column - 1) * viewportWidth, (column + 2) * viewportWidth];
          const picture = recordPicture(pen, { width: x + to, height }, (canvas) =>
            paintCode({ canvas, palette, body, top, height }, { column: each, from, to }),
          );
          // The clip stays still and only the group inside it moves, so long lines end at the edge
          // of their own area and do not run into the other side of a split.
          return (
            <Group key={each} clip={rect(x, 0, width, height)}>
              <Group transform={moved}>
                <Picture picture={picture} />
              </Group>
            </Group>
          );
        })}
        <Picture picture={recordPicture(pen, size, (canvas) => paintGutters({ canvas, palette, body, top, height }))} />
      </Canvas>
    </View>
  );
});

/**
 * The body begins below the header's resting place, and the header slides over it, hence its
 * `zIndex`, with `elevation` for Android.
 */
const styles = StyleSheet.create({
  section: { position: "absolute", left: 0, right: 0 },
  header: { position: "absolute", top: 0, left: 0, right: 0, zIndex: 2, elevation: 2 },
  body: { position: "absolute", top: DIFF_FILE_HEADER_HEIGHT, left: 0, right: 0 },
  sideways: StyleSheet.absoluteFillObject,
  slab: { position: "absolute", left: 0, right: 0 },
  canvas: { flex: 1 },
});
