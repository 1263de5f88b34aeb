import { Path, Svg } from "./plain-svg";
import { RUVAK_LOGO_COLOR, RUVAK_LOGO_OUTLINE, RUVAK_LOGO_SIZE } from "./ruvak-logo-outline";

interface Props {
  size: number;
  color?: string;
}

/** Takes the same props as the icons, so that it can stand among them. */
export function RuvakLogo({ size, color = RUVAK_LOGO_COLOR }: Props) {
  return (
    <Svg width={size} height={size} viewBox={`0 0 ${RUVAK_LOGO_SIZE} ${RUVAK_LOGO_SIZE}`}>
      <Path d={RUVAK_LOGO_OUTLINE} fill={color} />
    </Svg>
  );
}
