/** On a phone nothing can be dragged into a message. */
export function useWorkspaceFileDragSource(_options: object): undefined {}
