import type { ComponentType } from "react";
import type { TFunction } from "i18next";
import {
  ArrowRightToLine,
  Copy,
  CopyPlus,
  Download,
  ExternalLink,
  FilePlus,
  FileText,
  FolderMinus,
  FolderOpen,
  FolderPlus,
  MessageSquarePlus,
  Pencil,
  Trash2,
  Undo2,
} from "../icons";

type Handler = () => void;

/** What can be done with a file or a folder. What cannot be done at a place has no handler there. */
export interface FileActions {
  fileKind: "file" | "directory";
  /** False for a file that was deleted, which only its path and its changes are left of. */
  fileExists?: boolean;
  onNewFile?: Handler;
  onNewFolder?: Handler;
  onCollapseFolder?: Handler;
  onOpenFile?: Handler;
  onOpenInEditor?: Handler;
  /** The editor's name, without which it is not offered. */
  editorTargetName?: string;
  onOpenToSide?: Handler;
  onCopyPath?: Handler;
  onCopyRelativePath?: Handler;
  onReveal?: Handler;
  /** The file manager's name, without which it is not offered. */
  revealTargetName?: string;
  onDownload?: Handler;
  onAddToChat?: Handler;
  onRename?: Handler;
  onDuplicate?: Handler;
  onRevert?: Handler;
  onDelete?: Handler;
  testIDPrefix?: string;
}

export interface FileActionEntry {
  key: string;
  label: string;
  icon: ComponentType<{ size: number; color: string }>;
  onSelect: Handler;
  destructive: boolean;
  separatorBefore: boolean;
  testID: string | undefined;
}

type HandlerName = { [Name in keyof FileActions]-?: Name extends `on${string}` ? Name : never }[keyof FileActions];
type Icon = FileActionEntry["icon"];

const isExistingFile = ({ fileKind, fileExists = true }: FileActions) => fileKind === "file" && fileExists;
const hasEditor = ({ fileKind, editorTargetName }: FileActions) => fileKind === "directory" && !!editorTargetName;
const hasFileManager = ({ revealTargetName }: FileActions) => !!revealTargetName;

/** In the order of the menu. The last member says when a handler alone is not enough. */
const fileActions = [
  ["new-file", "create", "onNewFile", "newFile", FilePlus],
  ["new-folder", "create", "onNewFolder", "newFolder", FolderPlus],
  ["collapse-folder", "open", "onCollapseFolder", "collapseFolder", FolderMinus],
  ["open-file", "open", "onOpenFile", "openFile", FileText, isExistingFile],
  ["open-in-editor", "open", "onOpenInEditor", "openIn", ExternalLink, hasEditor],
  ["open-to-side", "open", "onOpenToSide", "openToSide", ArrowRightToLine, isExistingFile],
  ["copy-path", "reference", "onCopyPath", "copyPath", Copy],
  ["copy-relative-path", "reference", "onCopyRelativePath", "copyRelativePath", Copy],
  ["reveal", "reference", "onReveal", "revealIn", FolderOpen, hasFileManager],
  ["download", "reference", "onDownload", "download", Download, isExistingFile],
  ["add-to-chat", "reference", "onAddToChat", "addToChat", MessageSquarePlus, isExistingFile],
  ["rename", "manage", "onRename", "rename", Pencil],
  ["duplicate", "manage", "onDuplicate", "duplicate", CopyPlus],
  ["revert", "destructive", "onRevert", "revert", Undo2],
  ["delete", "destructive", "onDelete", "delete", Trash2],
] as const satisfies (readonly [string, string, HandlerName, string, Icon, ((actions: FileActions) => boolean)?])[];

/** What the menu offers, with a line between the groups that have something to offer. */
export function buildFileActionEntries(actions: FileActions, t: TFunction): FileActionEntry[] {
  const { testIDPrefix, editorTargetName = "", revealTargetName = "" } = actions;
  let previousGroup: string | undefined;
  return fileActions.flatMap(([key, group, handler, label, icon, isOffered]) => {
    const onSelect = actions[handler];
    if (!onSelect || isOffered?.(actions) === false) return [];
    const separatorBefore = previousGroup !== undefined && group !== previousGroup;
    previousGroup = group;
    return {
      key,
      label: t(`workspace.fileActions.${label}`, { target: key === "reveal" ? revealTargetName : editorTargetName }),
      icon,
      onSelect,
      destructive: group === "destructive",
      separatorBefore,
      testID: testIDPrefix && `${testIDPrefix}-${key}`,
    };
  });
}
