import * as react from "react";
import * as jsxRuntime from "react/jsx-runtime";

// When a component fails while it is being removed, React blames whatever stood around it. The plugin's own error
// boundary may be gone by then, so a screen of the app would fail. Plugins therefore get a React in which the removal
// cannot fail.

// oxlint-disable-next-line typescript/no-explicit-any -- functions of all kinds
type AnyFunction = (...given: any[]) => any;

/** For what runs while a component leaves. */
function quieten<Run extends AnyFunction>(run: Run): Run {
  function attempt(this: unknown, ...given: unknown[]): unknown {
    try {
      return Reflect.apply(run, this, given);
    } catch (error) {
      console.warn("[Plugins] A component failed while it left the screen", error);
      return undefined;
    }
  }
  return attempt as Run;
}

const quietenCleanup = <Value>(value: Value): Value =>
  typeof value === "function" ? (quieten(value as AnyFunction) as Value) : value;

/** React goes by a function's identity, so each one has one replacement. */
function replaceOnce<Given extends AnyFunction>(replace: (given: Given) => Given): (given: Given) => Given {
  const replacements = new WeakMap<Given, Given>();
  return (given) => {
    const replacement = replacements.get(given) ?? replace(given);
    replacements.set(given, replacement);
    return replacement;
  };
}

const replaceSubscribe = replaceOnce<Parameters<typeof react.useSyncExternalStore>[0]>(
  (subscribe) => (listener) => quietenCleanup(subscribe(listener)),
);
const replaceRef = replaceOnce<react.RefCallback<unknown>>(
  (ref) => (part) => (part === null ? quieten(ref)(part) : quietenCleanup(ref(part))),
);

type Effect = typeof react.useEffect;
const withQuietCleanup =
  (run: Effect): Effect =>
  (effect, dependencies) =>
    run(() => quietenCleanup(effect()), dependencies);

const withQuietRef =
  <Create extends AnyFunction>(create: Create) =>
  (type: unknown, props: { ref?: unknown } | null, ...more: unknown[]): ReturnType<Create> => {
    const ref = props?.ref;
    const given = typeof ref === "function" ? { ...props, ref: replaceRef(ref as react.RefCallback<unknown>) } : props;
    return create(type, given, ...more) as ReturnType<Create>;
  };

function withQuietUnmount(Base: typeof react.Component): typeof react.Component {
  return class extends Base {
    constructor(props: object) {
      super(props);
      if (this.componentWillUnmount) this.componentWillUnmount = quieten(this.componentWillUnmount.bind(this));
    }
  };
}

const quietReact = {
  ...react,
  Component: withQuietUnmount(react.Component),
  PureComponent: withQuietUnmount(react.PureComponent),
  createElement: withQuietRef(react.createElement),
  useEffect: withQuietCleanup(react.useEffect),
  useLayoutEffect: withQuietCleanup(react.useLayoutEffect),
  useInsertionEffect: withQuietCleanup(react.useInsertionEffect),
  useSyncExternalStore: ((subscribe, ...read) =>
    react.useSyncExternalStore(replaceSubscribe(subscribe), ...read)) as typeof react.useSyncExternalStore,
};

export const pluginReact = { ...quietReact, default: quietReact };

export const pluginJsxRuntime = {
  ...jsxRuntime,
  jsx: withQuietRef(jsxRuntime.jsx),
  jsxs: withQuietRef(jsxRuntime.jsxs),
};
