import { addEventListener } from "expo-linking";

/** Tells of each link that reaches the running app. */
export function followLinks(onLink: (url: string) => void): () => void {
  const subscription = addEventListener("url", ({ url }) => onLink(url));
  return () => subscription.remove();
}
