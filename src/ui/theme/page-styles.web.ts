import { UnistyleDependency, UnistylesRuntime } from "react-native-unistyles";

/**
 * Mends the page's half of the style runtime (3.3.0), which as published
 * - leaves an element with two themed styles in the old theme, since it merges their lists of dependencies into none;
 * - makes one rule of two styles that look alike in this theme, though they differ in the next;
 * - writes the whole style sheet anew for every style that comes or goes, and works out all styles for each of several
 *   changes;
 * - keeps every scrolled view that was drawn more than once, and with it the whole page that it stood in;
 * - misses that the system has turned dark or light while something is drawn.
 */

type Style = Record<string, unknown>;
type Stylesheet = (...args: unknown[]) => Record<string, Style | ((...args: unknown[]) => Style)>;
interface Rule {
  className: string;
  propertyKey: string;
  value: string | number | undefined;
  mediaQuery?: string;
}
interface Runtime {
  runtime: Record<"lightMedia" | "darkMedia", MediaQueryList | null>;
  listener: { emitChanges: (dependencies: UnistyleDependency[]) => void; initListeners: () => void };
  shadowRegistry: {
    addStyles: (styles: Style[], forChild?: boolean) => { hash: string };
    getScopedTheme: () => string | undefined;
    add: (element: unknown, hash?: string) => void;
    remove: (element: unknown, hash?: string) => void;
  };
  registry: {
    stylesCache: Set<string>;
    getComputedStylesheet: (stylesheet: Stylesheet) => ReturnType<Stylesheet>;
    addDependenciesToStylesheet: (stylesheet: Stylesheet, dependencies: UnistyleDependency[]) => void;
    css: {
      styleTag: HTMLStyleElement;
      add: (hash: string, style: Style) => void;
      set: (rule: Rule) => void;
      recreate: () => void;
    };
  };
}

const { runtime, shadowRegistry, registry, listener } = (UnistylesRuntime as unknown as { services: Runtime }).services;
const { css } = registry;

const stylesheetIds = new Map<Stylesheet, number>();

/** Where a themed style comes from, and what it holds in the theme that is shown. */
function describeSource(style: Style) {
  const mark = Object.keys(style).find((key) => key.startsWith("unistyles_"));
  const source: PropertyDescriptorMap = mark ? Object.getOwnPropertyDescriptors(style[mark]) : {};
  const stylesheet = source["__uni__stylesheet"]?.value as Stylesheet | undefined;
  if (typeof stylesheet !== "function") return;
  if (!stylesheetIds.has(stylesheet)) {
    stylesheetIds.set(stylesheet, stylesheetIds.size);
    registry.addDependenciesToStylesheet(stylesheet, [UnistyleDependency.Theme]);
  }
  const name = String(source["__uni__key"]?.value);
  const args = (source["__uni__args"]?.value ?? []) as unknown[];
  const found = registry.getComputedStylesheet(stylesheet)[name];
  const choice = JSON.stringify([args, source["__stylesheetVariants"]?.value]);
  return {
    id: `${stylesheetIds.get(stylesheet)}.${name}${choice}`,
    values: (typeof found === "function" ? found(...args) : found) ?? {},
  };
}

/** The values that a style has now. The object of a themed style itself shows none, or those of the first theme. */
export function readStyleValues(style: object): object {
  return describeSource(style as Style)?.values ?? style;
}

const addStyles = shadowRegistry.addStyles;

function addThemedStyles(styles: Style[], forChild?: boolean) {
  const sources = styles.flatMap((style) => (style && describeSource(style)) || []);
  if (sources.length === 0) return addStyles(styles, forChild);
  const dependencies = new Set([
    UnistyleDependency.Theme,
    ...sources.flatMap(({ values }) => (values["uni__dependencies"] ?? []) as UnistyleDependency[]),
  ]);
  return addStyles(
    // "variants" is part of what tells one style from another, and is never written to the sheet. The zero keeps the
    // lists of dependencies from being merged.
    [
      ...styles,
      { variants: sources.map(({ id }) => id).join(), uni__dependencies: 0 },
      { uni__dependencies: [...dependencies] },
    ],
    forChild,
  );
}

interface Known {
  next: WeakMap<Style, Known>;
  result?: { hash: string };
}
const known: Known = { next: new WeakMap() };

/** The same styles in the same order are looked up, not worked out again. */
shadowRegistry.addStyles = (styles, forChild) => {
  if (forChild || shadowRegistry.getScopedTheme()) return addThemedStyles(styles, forChild);
  let place = known;
  for (const style of styles) {
    if (!style) continue;
    let next = place.next.get(style);
    if (!next) place.next.set(style, (next = { next: new WeakMap() }));
    place = next;
  }
  if (!place.result || !registry.stylesCache.has(place.result.hash)) place.result = addThemedStyles(styles);
  return place.result;
};

const { add, set, recreate } = css;
let isRewriteDue = false;

/** After a change of theme: once, however many styles have changed, and before the page is painted. */
css.recreate = () => {
  if (isRewriteDue) return;
  isRewriteDue = true;
  queueMicrotask(() => {
    isRewriteDue = false;
    recreate();
  });
};

/** A new style only adds its own rules to the sheet, at once, since a layout effect may measure it. */
css.add = (hash, style) => {
  if (registry.stylesCache.has(hash)) return add(hash, style);
  const rules = new Map<string, string>();
  css.set = (rule) => {
    set(rule);
    const { className, propertyKey, value, mediaQuery = "" } = rule;
    if (value === undefined) return;
    const selector = `${mediaQuery}{.${className}`;
    const property = propertyKey.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    rules.set(selector, `${rules.get(selector) ?? ""}${property}:${value};`);
  };
  const { recreate: rewriteSoon } = css;
  css.recreate = () => {};
  add(hash, style);
  Object.assign(css, { set, recreate: rewriteSoon });
  for (const [selector, properties] of rules)
    addRule(selector.startsWith("{") ? `${selector.slice(1)}{${properties}}` : `${selector}{${properties}}}`);
};

function addRule(rule: string): void {
  const { sheet } = css.styleTag;
  try {
    sheet?.insertRule(rule, sheet.cssRules.length);
  } catch {
    // Made for other browsers: this one does not know its selector, and does without it.
  }
}

const { remove } = shadowRegistry;
const ROOM_FOR_STYLES = 1000;
let mostStyles = ROOM_FOR_STYLES;

/**
 * The library would note here which elements have a style. Its notes of scrolled views are never removed, and would
 * keep those views in memory.
 */
shadowRegistry.add = () => {};

/**
 * A style that no element has any more stays, since it comes back with the next hovered row or open menu. To take it out
 * would cost the browser all styles of the page. Only many of them go, and then together.
 */
shadowRegistry.remove = () => {
  if (registry.stylesCache.size < mostStyles) return;
  mostStyles = Infinity;
  // Afterwards, when the page has what is being drawn now.
  queueMicrotask(() => {
    const shown = new Set([...document.querySelectorAll("[class]")].flatMap(({ classList }) => [...classList]));
    const unused = [...registry.stylesCache].filter((hash) => !shown.has(hash.replace(" > *", "")));
    mostStyles = registry.stylesCache.size - unused.length + ROOM_FOR_STYLES;
    // Any element does: the style goes once the page has none with it.
    for (const hash of unused) remove(document.head, hash);
  });
};

const { emitChanges } = listener;
const changes = new Set<UnistyleDependency>();

/** Changes of one go are told together: a new appearance changes all nine themes. */
listener.emitChanges = (dependencies) => {
  if (changes.size === 0)
    queueMicrotask(() => {
      const together = [...changes];
      changes.clear();
      emitChanges(together);
      // For scroll bars, the focus ring and the browser's own menus.
      document.documentElement.style.colorScheme = UnistylesRuntime.getTheme().colorScheme;
    });
  for (const dependency of dependencies) changes.add(dependency);
};

const { initListeners } = listener;

/**
 * A browser does not report a change to a media query whose new value has been read already, and every new style reads
 * it. So the queries that are read are not the ones that are listened to.
 */
listener.initListeners = () => {
  initListeners();
  runtime.lightMedia = matchMedia("(prefers-color-scheme: light)");
  runtime.darkMedia = matchMedia("(prefers-color-scheme: dark)");
};
