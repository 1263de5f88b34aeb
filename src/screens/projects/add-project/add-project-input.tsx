/*
 * Draws the text field of the current page, starts it with the text kept in the flow's state and
 * reports what is typed. Given onKey, it also passes on the keys the field hears. A page with
 * nothing to type has no field on the web, and on native a hidden one that takes the focus.
 */
import { StyleSheet } from "react-native-unistyles";
import { isNative } from "@/device/platform";
import { SearchInput } from "@/ui/text-input/search-input";
import { AdaptiveTextInput } from "@/ui/text-input/adaptive-text-input";
import { readAddProjectPageInput, type AddProjectPage } from "./add-project-flow-state";

const placeholders: Record<AddProjectPage["kind"], string | null> = {
  host: "Search hosts...",
  method: null,
  "directory-search": "Search directories or enter a path...",
  "github-search": "Search or enter a GitHub repository...",
  "github-location": "Search parent directories or enter a path...",
  "new-directory-parent": "Search parent directories or enter a path...",
  "new-directory-name": "Directory name",
};

interface Props {
  page: AddProjectPage;
  onChangeText: (text: string) => void;
  /** On a phone the field hears the keys of a keyboard that is plugged in. */
  onKey?: ((key: string) => boolean) | undefined;
}

export function AddProjectInput({ page, onChangeText, onKey }: Props) {
  const placeholder = placeholders[page.kind];
  // Enter comes both as a key press and as a submit, so it is passed on from the submit alone. The
  // "submit" behavior keeps the field focused, and the next key is heard too.
  const keys = onKey && {
    onKeyPress: ({ nativeEvent }: { nativeEvent: { key: string } }) => {
      if (nativeEvent.key !== "Enter") onKey(nativeEvent.key);
    },
    onSubmitEditing: () => void onKey("Enter"),
    submitBehavior: "submit" as const,
  };
  if (placeholder === null) {
    // Nothing to type, but a keyboard still has to reach the list.
    return (
      isNative && (
        <AdaptiveTextInput autoFocus {...keys} aria-hidden showSoftInputOnFocus={false} style={styles.hidden} />
      )
    );
  }
  // The value is just a start: AddProjectFlow keys this component by page id, so going back mounts
  // a field with the text left there.
  return (
    <SearchInput
      {...keys}
      autoFocus
      autoFocusOnPhones
      initialValue={readAddProjectPageInput(page)}
      placeholder={placeholder}
      editable={!page.isSubmitting}
      returnKeyType="go"
      onChangeText={onChangeText}
    />
  );
}

const styles = StyleSheet.create({ hidden: { position: "absolute", width: 1, height: 1, opacity: 0 } });
