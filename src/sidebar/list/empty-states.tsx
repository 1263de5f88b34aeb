/*
 * Supplies the cards that stand in for an empty sidebar list, one for each cause: filters that
 * match nothing, a host that has not reported, and no projects. They share one centred layout and
 * differ in texts, test id and the buttons passed as children. Clearing the filters acts on the
 * sidebar view store directly, while the project actions come in as callbacks.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { Button } from "@/ui/controls/button";
import { Import, Plus } from "@/ui/icons";

interface CardProps {
  title: string;
  description: string;
  testID: string;
  /** What to do about it. */
  children?: ReactNode;
}

/**
 * Children follow the description within the same centred column, so buttons take the card's gap;
 * without children the card ends at the description.
 */
function EmptyCard({ title, description, testID, children }: CardProps) {
  return (
    <View testID={testID} style={styles.card}>
      <Text style={styles.title}>{title}</Text>
      <Text style={styles.description}>{description}</Text>
      {children}
    </View>
  );
}

/** Filters for hosts stay: they have their own place. */
function clearFilters(): void {
  // Read with `getState` instead of a hook because this runs on a press, not during a render, so
  // the card does not subscribe to the store. The two actions are called detached from the state
  // object and must not depend on `this`.
  const { clearLabelFilter, clearProjectFilters } = getSidebarViewStore().getState();
  clearLabelFilter();
  clearProjectFilters();
}

/** The filters let nothing through. */
export function SidebarFilterEmptyState() {
  const { t } = useTranslation();
  return (
    <EmptyCard
      title={t("sidebar.filterEmpty.title")}
      description={t("sidebar.filterEmpty.description")}
      testID="sidebar-filter-empty-state"
    >
      <Button size="sm" variant="ghost" onPress={clearFilters}>
        {t("sidebar.filterEmpty.clear")}
      </Button>
    </EmptyCard>
  );
}

/**
 * It is not known whether there are projects, since their host has never told of them. Its own notice says what to do.
 */
export function SidebarAwayState() {
  // No button is passed, as the card has no action to offer while the answer is still open.
  const { t } = useTranslation();
  return (
    <EmptyCard
      title={t("sidebar.project.away.title")}
      description={t("sidebar.project.away.description")}
      testID="sidebar-away-state"
    />
  );
}

interface NoProjectsProps {
  onAddProject: () => void;
  /** Absent where nothing can be imported. */
  onImportSession: (() => void) | undefined;
}

/**
 * Adding a project is offered in any case, importing only with a handler. `onImportSession` may be
 * undefined but is not optional, so a caller that leaves it out gets a type error instead of a
 * card that silently lacks the button.
 */
export function SidebarProjectEmptyState({ onAddProject, onImportSession }: NoProjectsProps) {
  const { t } = useTranslation();
  return (
    <EmptyCard
      title={t("sidebar.project.empty.title")}
      description={t("sidebar.project.empty.description")}
      testID="sidebar-project-empty-state"
    >
      <Button size="sm" variant="ghost" leftIcon={Plus} onPress={onAddProject}>
        {t("sidebar.actions.addProject")}
      </Button>
      {onImportSession && (
        <Button size="sm" variant="ghost" leftIcon={Import} onPress={onImportSession}>
          {t("importSession.title")}
        </Button>
      )}
    </EmptyCard>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  card: {
    alignItems: "center",
    gap: spacing[2],
    margin: spacing[2],
    padding: spacing[4],
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface0,
  },
  title: { color: colors.foreground, textAlign: "center", ...text.captionStrong },
  description: { color: colors.foregroundMuted, textAlign: "center", ...text.caption },
}));
