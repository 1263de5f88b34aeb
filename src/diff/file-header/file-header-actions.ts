export interface WorkspaceFileDragScope {
  serverId: string;
  workspaceId: string;
}

type PathAction = ((path: string) => void) | undefined;

/** What the menu of a changed file offers: an action that is not given is not shown. */
export interface FileHeaderActions {
  onOpenFile?: PathAction;
  onOpenToSide?: PathAction;
  onAddToChat?: PathAction;
  onCopyPath?: PathAction;
  onCopyRelativePath?: PathAction;
  onReveal?: PathAction;
  /** The name of the program that "Reveal" opens. */
  revealTargetName?: string | undefined;
  onDownload?: PathAction;
  onDuplicate?: PathAction;
  /** With where the files were that have moved there. */
  onRevert?: ((path: string, ...oldPaths: string[]) => void) | undefined;
}
