/** Has `globalThis.onModule` told what each module of the app exports, once it has run. Runs in the page. */
export function followModules(): void {
  type Factory = (...args: { exports?: object }[]) => void;
  type Define = (factory: Factory, ...rest: unknown[]) => void;
  let define: Define | undefined;
  // The bundler defines each module through it.
  Object.defineProperty(globalThis, "__d", {
    set: (real: Define) => {
      define = real;
    },
    get:
      (): Define =>
      (factory, ...rest) =>
        define?.(
          (...args) => {
            factory(...args);
            const { onModule } = globalThis as unknown as { onModule: (exports: object) => void };
            onModule(args[4]?.exports ?? {});
          },
          ...rest,
        ),
  });
}
