/*
 * Shows what a page has below its input: the option rows, or lines for progress, errors, loading
 * and emptiness. AddProjectFlow works out the options, the active index and whether rows may be
 * shown, and this code turns them into lines and rows. Pressing a row calls the option's own
 * select. While the page is submitting, the progress line replaces rows and errors alike.
 */
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { shortenPath } from "@/base/shorten-path";
import { useActiveRow } from "@/ui/row/use-active-row";
import { ScrollView } from "@/ui/scroll-view";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { AddProjectPage } from "./add-project-flow-state";
import { addProjectMethodEmptyText, type AddProjectHost } from "./add-project-host";
import { joinDirectoryPath } from "./directory-paths";
import type { FlowOption } from "./flow-options";

interface Props {
  page: AddProjectPage;
  host: AddProjectHost | null;
  options: readonly FlowOption[];
  /**
   * Can be false while there are options: outside the GitHub search, rows are held back during
   * loading and after a search error.
   */
  areRowsShown: boolean;
  /**
   * It is -1 when all options are disabled, and then no row is lit.
   */
  activeIndex: number;
  isLoading: boolean;
  searchError: string | null;
  searchNotice: string | null;
}

function describeProgress({ kind }: AddProjectPage): string {
  if (kind === "github-location") return "Cloning project...";
  return kind === "new-directory-name" ? "Creating directory..." : "Adding project...";
}

/**
 * Null means no line at all: the GitHub search has its own hint about addresses, and the name page
 * is for typing. The early returns also narrow the type, as the kinds left at the end are those
 * with a query.
 */
function describeEmptiness(page: AddProjectPage, host: AddProjectHost | null): string | null {
  if (page.kind === "host") return "No connected hosts";
  if (page.kind === "method") return host ? addProjectMethodEmptyText(host) : "This host is not connected";
  if (page.kind === "github-search" || page.kind === "new-directory-name") return null;
  return page.query.trim() ? "No matching options" : "Type the name of a directory, or its path";
}

/** Whatever the search finds, these can be typed. */
const cloneAddresses = "Enter owner/repo, or an address that begins with https://, ssh:// or git@";

export function AddProjectResults(props: Props) {
  const { page, host, options, areRowsShown, activeIndex, isLoading, searchError, searchNotice } = props;
  const rows = areRowsShown ? options : [];
  const list = useActiveRow(activeIndex, { list: rows });
  // Counts the options and not the rows, which are also empty when held back; loading or the error
  // explains that case already.
  const isEmpty = !isLoading && !searchError && options.length === 0;
  const emptiness = isEmpty ? describeEmptiness(page, host) : null;
  // The path is previewed once the name is more than blanks, and with the name trimmed: " app "
  // shows as "app". The kind is tested again below because TypeScript needs it there to allow
  // page.parentPath.
  const name = page.kind === "new-directory-name" && page.name.trim();
  // With "handled", a tap on a row counts at once while the phone's keyboard is up, instead of
  // just closing it.
  return (
    <ScrollView style={styles.list} keyboardShouldPersistTaps="handled" showsVerticalScrollIndicator={false}>
      {page.kind === "new-directory-name" && name && (
        <Text style={styles.line}>{shortenPath(joinDirectoryPath(page.parentPath, name))}</Text>
      )}
      {page.isSubmitting ? (
        <Text role="status" style={styles.line}>
          {describeProgress(page)}
        </Text>
      ) : (
        <>
          {page.error !== null && <ErrorLine>{page.error}</ErrorLine>}
          {searchError !== null && <ErrorLine>{searchError}</ErrorLine>}
          {isLoading && <Text style={styles.line}>Loading...</Text>}
          <View ref={list}>
            {rows.map((option, index) => (
              <OptionRow key={option.id} option={option} active={index === activeIndex} />
            ))}
          </View>
          {page.kind === "github-search" && (!page.query.trim() || rows.length === 0) && (
            <Text style={styles.line}>{cloneAddresses}</Text>
          )}
          {searchNotice !== null && <Text style={styles.line}>{searchNotice}</Text>}
          {emptiness !== null && <Text style={styles.line}>{emptiness}</Text>}
        </>
      )}
    </ScrollView>
  );
}

/**
 * The alert role lets a screen reader announce the text when it appears. The error style comes
 * second, so its color replaces the muted one.
 */
function ErrorLine({ children }: { children: string }) {
  return (
    <Text role="alert" style={[styles.line, styles.error]}>
      {children}
    </Text>
  );
}

/**
 * A disabled row ignores presses here, while Enter is held back separately in the flow's confirm.
 * Hovering lights a row without moving the active index, so two rows can be lit at once, and Enter
 * still means the active one.
 */
function OptionRow({ option, active }: { option: FlowOption; active: boolean }) {
  const { title, subtitle, icon, disabled = false, select } = option;
  return (
    <Pressable
      role="button"
      aria-selected={active}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={select}
      style={({ pressed, hovered }: { pressed: boolean; hovered?: boolean }) => [
        styles.row,
        (active || hovered || pressed) && styles.lit,
        disabled && styles.disabled,
      ]}
    >
      <ThemedIcon icon={icon} size={16} color={foregroundMuted} />
      <View style={styles.names}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        {subtitle !== undefined && (
          <Text numberOfLines={1} style={styles.subtitle}>
            {subtitle}
          </Text>
        )}
      </View>
    </Pressable>
  );
}

/**
 * The list is as high as its content up to 420 and scrolls beyond that: eight rows of the minimum
 * 48 take 384 and fit, a ninth would make it 432. The zero minWidth lets long names be cut inside
 * the row.
 */
const styles = StyleSheet.create(({ colors, opacity, spacing, text }) => ({
  list: { flexGrow: 0, maxHeight: 420 },
  line: { paddingHorizontal: spacing[4], paddingVertical: spacing[3], color: colors.foregroundMuted, ...text.body },
  error: { color: colors.statusDanger },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[3],
    minHeight: 48,
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[2],
  },
  lit: { backgroundColor: colors.surface1 },
  disabled: { opacity: opacity[50] },
  names: { flex: 1, minWidth: 0 },
  title: { color: colors.foreground, ...text.body },
  subtitle: { color: colors.foregroundMuted, ...text.caption },
}));
