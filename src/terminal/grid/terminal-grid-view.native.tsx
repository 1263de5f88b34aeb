/*
 * Draws a terminal's viewport as React Native views whose places are all multiples of one cell
 * size. The cells are cut to the columns that fit, built into rows of runs, and each run is drawn
 * either as text or as custom glyphs. The cell size starts as an estimate and gives way to a
 * measured one when a hidden sample text has been laid out, which also yields the letter spacing.
 * Rows are memoised by hash, cell size, font and theme key, so a change in one row leaves the
 * others as they are.
 */
import { memo, useMemo, useState } from "react";
import {
  PixelRatio,
  Text,
  View,
  type LayoutChangeEvent,
  type StyleProp,
  type TextStyle,
  type ViewStyle,
} from "react-native";
import Svg, { G, Path } from "react-native-svg";
import type { TerminalTheme } from "../renderer/terminal-theme";
import type { TerminalCellMetrics, TerminalSelectionRange } from "../touch/terminal-selection";
import { buildRows, type TerminalRow, type TerminalRun } from "./build-rows";
import {
  estimateTerminalCellMetrics,
  resolveMeasuredTerminalCellMetrics,
  resolveTerminalCursorOffset,
  resolveTerminalGridMetricsMeasurement,
} from "./cell-metrics";
import {
  createTerminalCellStyleResolver,
  DEFAULT_TERMINAL_THEME,
  NATIVE_TERMINAL_SELECTION_COLORS,
} from "./cell-styles";
import { resolveTerminalCustomGlyphCellTransform } from "./custom-glyphs";
import { resolveNativeTerminalFontFamily } from "./native-font-family";
import type { TerminalViewportState } from "./screen-state";

/**
 * Several letters, so that the width of one is an average: a layout 72 wide gives 7.2 for each.
 */
const measuredText = "mmmmmmmmmm";
/**
 * Rounds to the pixels of the device, not to whole layout units: at a pixel ratio of 3, 7.2
 * becomes 22 / 3, about 7.33.
 */
const round = (size: number) => PixelRatio.roundToNearestPixel(size);

interface Props {
  state: TerminalViewportState;
  xtermTheme?: TerminalTheme;
  fontFamily?: string | undefined;
  fontSize?: number;
  style?: StyleProp<ViewStyle>;
  selection?: TerminalSelectionRange | null;
  /**
   * Called with a measured size when it is taken over, not with the first estimate.
   */
  onCellMetricsChange?: (metrics: TerminalCellMetrics) => void;
}

/** Draws the rows of a terminal. A row that looks as before is not drawn again. */
export function TerminalGridView({
  state: { grid, cols, firstRow, cursor },
  xtermTheme = DEFAULT_TERMINAL_THEME,
  fontFamily,
  fontSize = 12,
  style,
  selection = null,
  onCellMetricsChange,
}: Props) {
  // An estimate lets the rows be drawn before the first layout. The initialiser runs once, so a
  // later `fontSize` reaches the cells only through a new layout of the sample.
  const [metrics, setMetrics] = useState(() => estimateTerminalCellMetrics(fontSize, round));
  // Kept apart from `metrics`, so that a new measurement is compared with an earlier measurement
  // and not with the estimate.
  const [measured, setMeasured] = useState<TerminalCellMetrics | null>(null);
  /** Cells are whole pixels, letters are not: without this a long line would drift away from its columns. */
  const [letterSpacing, setLetterSpacing] = useState(0);
  // Null until the outer view has been laid out; until then there is taken to be room for all
  // columns.
  const [width, setWidth] = useState<number | null>(null);
  const { cellWidth, cellHeight } = metrics;
  // The theme is compared by identity: a caller that passes a new object each time has the
  // resolver and all rows built anew.
  const resolver = useMemo(() => createTerminalCellStyleResolver(xtermTheme), [xtermTheme]);
  // The sample and the rows must share this family, or the cells would be measured for other
  // letters than those drawn.
  const family = resolveNativeTerminalFontFamily(fontFamily);

  const room = width ?? cols * cellWidth;
  // Whole columns only: a room of 100 with cells of 7 shows 14 of 80. A room narrower than one
  // cell still shows one column, while no room or no columns shows none.
  const visibleCols = room <= 0 || cols <= 0 ? 0 : Math.min(cols, Math.max(1, Math.floor(room / cellWidth)));
  // The cells are compared by the identity of `grid`, so cells changed in place would not be seen.
  // The cursor is no dependency: moving it alone builds no rows.
  const rows = useMemo(() => {
    const { background: backgroundColor, foreground: foregroundColor } = NATIVE_TERMINAL_SELECTION_COLORS;
    return buildRows({
      grid: grid.map((cells) => cells.slice(0, visibleCols)),
      resolver,
      selection: selection ? { range: selection, firstRow, backgroundColor, foregroundColor } : undefined,
    });
  }, [grid, visibleCols, resolver, selection, firstRow]);

  function measure({ nativeEvent: { layout } }: LayoutChangeEvent): void {
    const cell = resolveMeasuredTerminalCellMetrics({
      measuredTextWidth: layout.width,
      measuredTextHeight: layout.height,
      measureTextLength: measuredText.length,
      roundToNearestPixel: round,
    });
    // With cells of 7 and letters of 7.2 this is -0.2, so four letters take 28 and not 28.8. It is
    // set before the return below because another font can need other spacing while the cell size
    // stays.
    setLetterSpacing(cell.cellWidth - layout.width / measuredText.length);
    const next = resolveTerminalGridMetricsMeasurement(measured, cell);
    if (!next) return;
    setMeasured(next);
    setMetrics(next);
    onCellMetricsChange?.(next);
  }

  // The cursor is placed by the same metrics as the rows but drawn beside them, so that its moves
  // redraw no row.
  const { x, y } = resolveTerminalCursorOffset({ cursorCol: cursor.col, cursorRow: cursor.row, metrics });
  return (
    <View
      pointerEvents="none"
      style={[rootStyle, { backgroundColor: resolver.backgroundColor }, style]}
      onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}
    >
      <View style={{ width: visibleCols * cellWidth, height: grid.length * cellHeight }}>
        <Text allowFontScaling={false} onLayout={measure} style={[measuringStyle, { fontFamily: family, fontSize }]}>
          {measuredText}
        </Text>
        {rows.map((row) => (
          <TerminalGridRow
            key={row.index}
            row={row}
            cellWidth={cellWidth}
            cellHeight={cellHeight}
            fontFamily={family}
            fontSize={fontSize}
            letterSpacing={letterSpacing}
            styleEpoch={resolver.themeKey}
          />
        ))}
        {!cursor.hidden && (
          <View
            style={{
              position: "absolute",
              left: x,
              top: y,
              width: cellWidth,
              height: cellHeight,
              opacity: 0.45,
              backgroundColor: resolver.cursorColor,
            }}
          />
        )}
      </View>
    </View>
  );
}

interface RowProps extends TerminalCellMetrics {
  row: TerminalRow;
  fontFamily: string;
  fontSize: number;
  letterSpacing: number;
  /** It changes with the colours. */
  styleEpoch: string;
}

/**
 * `row` may be a new object each time, so its hash decides. Whatever else a row is drawn with has
 * to be compared as well, or a change of it would not show. The index can be left out: it is the
 * row's key, so it stays the same for as long as the row is mounted.
 */
const TerminalGridRow = memo(
  function TerminalGridRow({ row, cellWidth, cellHeight, fontFamily, fontSize, letterSpacing }: RowProps) {
    const { index, runs } = row;
    // Blanks at the end are cut, so that an empty line gets an empty label and is not marked as
    // accessible.
    const label = runs
      .map(({ text }) => text)
      .join("")
      .trimEnd();
    // Runs are memoised with a shallow comparison. A new style object at each drawing of the row
    // would draw all its runs again.
    const textStyle = useMemo<TextStyle>(
      () => ({ ...lineStyle, height: cellHeight, lineHeight: cellHeight, fontFamily, fontSize, letterSpacing }),
      [cellHeight, fontFamily, fontSize, letterSpacing],
    );
    return (
      <View
        testID={`terminal-row-${index}`}
        accessible={label !== ""}
        accessibilityLabel={label}
        style={{ flexDirection: "row", height: cellHeight }}
      >
        {runs.map((run) => (
          <TerminalGridRun
            key={run.key}
            run={run}
            cellWidth={cellWidth}
            cellHeight={cellHeight}
            textStyle={textStyle}
          />
        ))}
      </View>
    );
  },
  (before, after) =>
    before.row.hash === after.row.hash &&
    before.cellWidth === after.cellWidth &&
    before.cellHeight === after.cellHeight &&
    before.fontFamily === after.fontFamily &&
    before.fontSize === after.fontSize &&
    before.letterSpacing === after.letterSpacing &&
    before.styleEpoch === after.styleEpoch,
);

interface RunProps extends TerminalCellMetrics {
  run: TerminalRun;
}

/** A box of whole cells: what a letter is too wide or too narrow by does not add up along the line. */
const TerminalGridRun = memo(function TerminalGridRun({
  run,
  cellWidth,
  cellHeight,
  textStyle,
}: RunProps & { textStyle: TextStyle }) {
  // Counted in cells, not letters: four cells of 7 take 28 whatever the text measures, so the next
  // run starts on its column.
  const width = run.cellCount * cellWidth;
  // Hiding the overflow cuts off the extra cell that the text is given below.
  const box = { width, height: cellHeight, overflow: "hidden" } as const;
  // With room to spare: text that is a hair too wide for its place would end in dots.
  const room = { width: width + cellWidth };
  return (
    <View style={[box, { backgroundColor: run.style.backgroundColor }]}>
      {run.renderKind === "custom-glyph" ? (
        <TerminalGridCustomGlyphRun run={run} cellWidth={cellWidth} cellHeight={cellHeight} />
      ) : (
        <Text numberOfLines={1} allowFontScaling={false} style={[textStyle, run.style, room]}>
          {run.text}
        </Text>
      )}
    </View>
  );
});

/**
 * Rectangles become plain views, and all paths of the run share one drawing. Both are measured in
 * cells: with cells 7 wide, an offset of 2 and an `x` of 0.5 start at 17.5.
 */
function TerminalGridCustomGlyphRun({ run, cellWidth, cellHeight }: RunProps) {
  const { glyphs, foregroundColor, cellCount, style } = run;
  // The view box has this width too, so one unit in the drawing equals one unit of layout.
  const width = cellCount * cellWidth;
  // A style's opacity need not be a number; whatever is not counts as opaque. It is set on the box
  // around the glyphs, so they fade as one.
  const opacity = typeof style.opacity === "number" ? style.opacity : 1;
  // Collected first, so that a run without paths mounts no drawing at all.
  const paths = glyphs.filter(({ glyph }) => glyph.kind === "path");
  return (
    <View style={{ width, height: cellHeight, opacity }}>
      {glyphs.flatMap(({ key, offset, glyph }) =>
        glyph.kind === "path"
          ? []
          : glyph.rects.map((rect) => (
              <View
                key={`${key}:${rect.x}:${rect.y}`}
                style={{
                  position: "absolute",
                  left: (offset + rect.x) * cellWidth,
                  top: rect.y * cellHeight,
                  width: rect.width * cellWidth,
                  height: rect.height * cellHeight,
                  backgroundColor: foregroundColor,
                }}
              />
            )),
      )}
      {paths.length > 0 && (
        <Svg
          pointerEvents="none"
          width={width}
          height={cellHeight}
          viewBox={`0 0 ${width} ${cellHeight}`}
          preserveAspectRatio="none"
          style={cornerStyle}
        >
          <G fill="none" stroke={foregroundColor}>
            {paths.map(
              ({ key, offset, glyph }) =>
                glyph.kind === "path" && (
                  <Path
                    key={key}
                    d={glyph.path}
                    strokeWidth={glyph.strokeWidth}
                    strokeLinecap="butt"
                    strokeLinejoin="miter"
                    vectorEffect="non-scaling-stroke"
                    transform={resolveTerminalCustomGlyphCellTransform({ cellOffset: offset, cellWidth, cellHeight })}
                  />
                ),
            )}
          </G>
        </Svg>
      )}
    </View>
  );
}

const rootStyle: ViewStyle = { overflow: "hidden" };
const cornerStyle: ViewStyle = { position: "absolute", left: 0, top: 0 };
/**
 * Android pads text above and below by default, which would shift the letters in a line of fixed
 * height.
 */
const lineStyle: TextStyle = { includeFontPadding: false, margin: 0 };
/**
 * Transparent and out of the flow: the sample is still laid out, and so measured, without moving
 * the rows.
 */
const measuringStyle: TextStyle = { position: "absolute", opacity: 0, includeFontPadding: false };
