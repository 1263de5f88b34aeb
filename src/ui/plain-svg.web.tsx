import type { ComponentProps } from "react";

/** For drawings that the first screen shows: the library that draws all others would come before it. */
export const Svg = (props: ComponentProps<"svg">) => <svg {...props} />;
export const Path = (props: ComponentProps<"path">) => <path {...props} />;
