import { Component, useId, useMemo, type ReactNode } from "react";
import { SvgAst } from "react-native-svg";
import { Bot } from "@/ui/icons";
import { parseDrawing } from "./parse-drawing";
import type { ProviderIcon, ProviderIconProps } from "./provider-icon-props";

interface DrawingProps extends ProviderIconProps {
  svg: string;
}

/** Draws an SVG document that has come from elsewhere. One that can't be drawn shows as an agent without a logo. */
export function SvgDrawing(props: DrawingProps) {
  const { size = 16, color = "currentColor" } = props;
  return (
    <DrawingBoundary key={props.svg} fallback={<Bot size={size} color={color} />}>
      <ParsedDrawing {...props} size={size} color={color} />
    </DrawingBoundary>
  );
}

function ParsedDrawing({ svg, size, color }: DrawingProps) {
  const prefix = useId().replaceAll(/\W/g, "");
  const drawing = useMemo(() => parseDrawing(svg, prefix), [svg, prefix]);
  return <SvgAst ast={drawing} override={{ width: size, height: size, color }} />;
}

class DrawingBoundary extends Component<{ fallback: ReactNode; children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}

/** A component of its own for one drawing. Keep it: another one for the same drawing would be mounted anew. */
export function createSvgIcon(name: string, svg: string): ProviderIcon {
  function SvgProviderIcon(props: ProviderIconProps) {
    return <SvgDrawing {...props} svg={svg} />;
  }
  SvgProviderIcon.displayName = `SvgProviderIcon(${name})`;
  return SvgProviderIcon;
}
