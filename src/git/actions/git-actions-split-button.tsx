/*
 * Draws the next action of a checkout as a button with the others in a menu beside it, or with
 * `menuOnly` as one button whose menu holds them all. Buttons and rows start actions through
 * `useGitActionRunner`, which decides whether the handler runs. The menu is given ids and not
 * actions: its rows keep the ids they mounted with, but look up the action behind each id on every
 * render. So status and disabled state stay current while the order stands still.
 */
import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { GitBranch } from "@/ui/icons";
import { DropdownMenuContent } from "@/ui/menu/dropdown-menu";
import { SplitButton, SplitButtonFace, SplitButtonMenu } from "@/ui/menu/split-button";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useSteadyPress } from "@/ui/use-steady-press";
import { GitActionMenuItem } from "./git-action-menu-item";
import type { GitActionId, GitActions } from "./git-action-model";
import { useGitActionRunner } from "./use-git-action-runner";

interface Props {
  gitActions: GitActions;
  /** Where there is no room for the action's name. */
  hidesLabel?: boolean;
  /** One small button that opens a menu with everything. */
  menuOnly?: boolean;
  /** Stands above the actions in that menu. */
  menuHeader?: ReactNode;
}

/** What makes sense next with a checkout, and behind it all the rest. */
export function GitActionsSplitButton({ gitActions, hidesLabel = false, menuOnly = false, menuHeader }: Props) {
  const { t } = useTranslation();
  const run = useGitActionRunner();
  const { primary, secondary } = gitActions;
  // Hooks must run on every render, so this comes before the early returns and has to cope with a
  // missing primary.
  const press = useSteadyPress(primary?.label ?? "", () => primary && run(primary));
  const secondaryIds = secondary.map(({ id }) => id);
  if (menuOnly) {
    // A Set keeps the first place of each id: primary push with secondary push, pr gives push, pr.
    // Without it push would get two rows with the same React key.
    const ids = [...new Set(primary ? [primary.id, ...secondaryIds] : secondaryIds)];
    if (ids.length === 0) return null;
    return (
      <SplitButton>
        <SplitButtonMenu icon={GitBranch} label={t("workspace.git.actions.menu")} testID="changes-actions-menu-trigger">
          <GitActionsMenuContent gitActions={gitActions} ids={ids} header={menuHeader} />
        </SplitButtonMenu>
      </SplitButton>
    );
  }
  // In this form the menu hangs on the primary button, so without a primary the secondary actions
  // are not drawn either.
  if (!primary) return null;
  const { label, successLabel, status, disabled, icon } = primary;
  return (
    <SplitButton>
      <Tooltip enabledOnDesktop={hidesLabel}>
        <TooltipTrigger asChild>
          <SplitButtonFace
            testID="changes-primary-cta"
            label={label}
            isBusy={status === "pending"}
            disabled={disabled}
            {...press}
            style={styles.face}
          >
            {icon}
            {!hidesLabel && (
              <Text style={styles.label} numberOfLines={1}>
                {status === "success" ? successLabel : label}
              </Text>
            )}
          </SplitButtonFace>
        </TooltipTrigger>
        <TooltipContent side="bottom">{label}</TooltipContent>
      </Tooltip>
      {secondary.length > 0 && (
        <SplitButtonMenu label={t("workspace.git.actions.moreOptions")} testID="changes-primary-cta-caret">
          <GitActionsMenuContent gitActions={gitActions} ids={secondaryIds} />
        </SplitButtonMenu>
      )}
    </SplitButton>
  );
}

interface RowsProps {
  gitActions: GitActions;
  /** The actions that the menu offers when it opens. */
  ids: readonly GitActionId[];
  header?: ReactNode;
}

function GitActionsMenuContent(rows: RowsProps) {
  const { t } = useTranslation();
  return (
    <DropdownMenuContent align="end" sheetTitle={t("workspace.git.actions.menu")} testID="changes-primary-cta-menu">
      <GitActionRows {...rows} />
    </DropdownMenuContent>
  );
}

/**
 * The rows of the open menu. They stay the ones that were there when it opened, so that no other action comes under
 * the finger.
 */
function GitActionRows({ gitActions: { primary, secondary, withdrawn }, ids, header }: RowsProps) {
  const run = useGitActionRunner();
  // `useState` takes `ids` on the first render and ignores later ones, so a new list needs a new
  // mount.
  const [shownIds] = useState(ids);
  // An id that has been shown must stay in one of these three places, since the lookup below has
  // no fallback. `find` takes the first match, so a current action wins over a withdrawn one with
  // the same id. If commit moves from primary to `withdrawn`, its row stays and shows the
  // withdrawn state.
  const actions = [...(primary ? [primary] : []), ...secondary, ...withdrawn];
  return (
    <>
      {header}
      {shownIds.map((shownId, index) => (
        <GitActionMenuItem
          key={shownId}
          action={actions.find(({ id }) => id === shownId)!}
          isFirst={index === 0 && !header}
          onSelect={run}
        />
      ))}
    </>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  face: { gap: spacing[1.5], paddingHorizontal: spacing[2] },
  label: { color: colors.foreground, ...text.caption },
}));
