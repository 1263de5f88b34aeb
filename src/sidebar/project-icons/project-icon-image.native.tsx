import { Image } from "react-native";
import { SvgCss } from "react-native-svg/css";
import { isIconFile, readSvgIcon } from "./project-icon-data-uri";
import type { ProjectIconImageProps } from "./project-icon-image-props";

export function ProjectIconImage({ dataUri, size, fallback }: ProjectIconImageProps) {
  if (isIconFile(dataUri)) return fallback;
  if (!/^data:image\/svg\+xml/i.test(dataUri)) {
    return <Image source={{ uri: dataUri }} resizeMode="contain" style={{ width: size, height: size }} />;
  }
  const svg = readSvgIcon(dataUri);
  // The fallback is an element, though the library's types do not ask for one.
  return svg ? <SvgCss xml={svg} width={size} height={size} fallback={<>{fallback}</>} onError={() => {}} /> : fallback;
}
