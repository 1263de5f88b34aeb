/*
 * Passes the glyph size and the choice of carets and labels down to the controls through React
 * context. ControlledAgentControls supplies the value; a control outside any provider reads the
 * default, which is the "full" presentation.
 */
import { createContext, use } from "react";
import { isNative } from "@/device/platform";
import { resolveComposerControlPresentation, type ComposerControlPresentation } from "./control-density";

/** How the controls around one stand together. */
export interface ComposerControlLayout {
  glyphSize: number;
  presentation: ComposerControlPresentation;
}

export const COMPOSER_TOOLBAR_GLYPH_SIZE = isNative ? 20 : 16;

const ControlLayoutContext = createContext<ComposerControlLayout>({
  glyphSize: COMPOSER_TOOLBAR_GLYPH_SIZE,
  presentation: resolveComposerControlPresentation("full"),
});

export const ComposerControlLayoutProvider = ControlLayoutContext.Provider;
export const useComposerControlLayout = () => use(ControlLayoutContext);
