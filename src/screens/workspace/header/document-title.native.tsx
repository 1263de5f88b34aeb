/** Only pages have a title. */
export function WorkspaceDocumentTitle(_props: object) {
  return null;
}
