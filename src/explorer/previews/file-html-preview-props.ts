/**
 * What the HTML preview takes on native and web alike.
 */
export interface FileHtmlPreviewProps {
  html: string;
  testID?: string;
}
