import { lazy, Suspense, type ComponentType } from "react";
import type { PanelIcon } from "@/panels/registry/panel-registry";
import { File } from "@/ui/icons";

interface FileIconProps {
  fileName: string;
  size: number;
  color: string;
}

const PlainIcon = ({ size, color }: Omit<FileIconProps, "fileName">) => <File size={size} color={color} />;

// The drawings are many, and a workspace often opens without a file.
const DrawnIcon = lazy(async (): Promise<{ default: ComponentType<FileIconProps> }> => {
  const icons = await import("@/ui/file-icons/material-file-icon").catch(() => null);
  return { default: icons?.MaterialFileIcon ?? PlainIcon };
});

/** The icon of a kind of file. Keep what it returns: each call makes another component. */
export function createFileIcon(fileName: string): PanelIcon {
  return function FileIcon({ size, color }) {
    return (
      <Suspense fallback={<PlainIcon size={size} color={color} />}>
        <DrawnIcon fileName={fileName} size={size} color={color} />
      </Suspense>
    );
  };
}
