/*
 * Looks up the toned drawing for a file name and shows it as a square icon.
 */
import { getFileIconSvg } from "./file-icon-svg";
import { FileIconView } from "./file-icon-view";

export function MaterialFileIcon({ fileName, size }: { fileName: string; size: number }) {
  return <FileIconView svg={getFileIconSvg(fileName)} size={size} />;
}
