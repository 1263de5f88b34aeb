import { useState } from "react";
import { isIconFile } from "./project-icon-data-uri";
import type { ProjectIconImageProps } from "./project-icon-image-props";

/** An image element, also for a drawing from a project's files: in it no script runs, and nothing is fetched. */
export function ProjectIconImage({ dataUri, size, fallback }: ProjectIconImageProps) {
  const [brokenUri, setBrokenUri] = useState<string>();
  if (isIconFile(dataUri) || brokenUri === dataUri) return fallback;
  return (
    <img
      alt=""
      draggable={false}
      width={size}
      height={size}
      src={dataUri}
      style={{ flexShrink: 0, objectFit: "contain" }}
      onError={() => setBrokenUri(dataUri)}
    />
  );
}
