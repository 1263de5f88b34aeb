import { getFileIconSvg } from "./file-icon-svg";
import { FileIconView } from "./file-icon-view";

export function MaterialFileIcon({ fileName, size }: { fileName: string; size: number }) {
  return <FileIconView svg={getFileIconSvg(fileName)} size={size} />;
}

/** An icon for places that want a component. Keep what it returns: each call makes another component. */
export function createMaterialFileIcon(fileName: string) {
  return function FileIcon({ size }: { size: number }) {
    return <MaterialFileIcon fileName={fileName} size={size} />;
  };
}
