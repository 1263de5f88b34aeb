import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { firstOfEach } from "@/base/first-of-each";
import { GitBranch } from "@/ui/icons";
import { DropdownMenuContent } from "@/ui/menu/dropdown-menu";
import { SplitButton, SplitButtonFace, SplitButtonMenu } from "@/ui/menu/split-button";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { GitActionMenuItem } from "./git-action-menu-item";
import type { GitAction, GitActions } from "./git-action-model";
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
  if (menuOnly) {
    const actions = firstOfEach(primary ? [primary, ...secondary] : secondary, ({ id }) => id);
    if (actions.length === 0) return null;
    return (
      <SplitButton>
        <SplitButtonMenu icon={GitBranch} label={t("workspace.git.actions.menu")} testID="changes-actions-menu-trigger">
          <GitActionsMenuContent actions={actions} header={menuHeader} />
        </SplitButtonMenu>
      </SplitButton>
    );
  }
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
            onPress={() => run(primary)}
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
          <GitActionsMenuContent actions={secondary} />
        </SplitButtonMenu>
      )}
    </SplitButton>
  );
}

function GitActionsMenuContent({ actions, header }: { actions: readonly GitAction[]; header?: ReactNode }) {
  const { t } = useTranslation();
  const run = useGitActionRunner();
  return (
    <DropdownMenuContent align="end" sheetTitle={t("workspace.git.actions.menu")} testID="changes-primary-cta-menu">
      {header}
      {actions.map((action, index) => (
        <GitActionMenuItem key={action.id} action={action} isFirst={index === 0 && !header} onSelect={run} />
      ))}
    </DropdownMenuContent>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  face: { gap: spacing[1.5], paddingHorizontal: spacing[2] },
  label: { color: colors.foreground, ...text.caption },
}));
