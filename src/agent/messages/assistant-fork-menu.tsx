import { memo } from "react";
import { useTranslation } from "react-i18next";
import { GitFork } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { MessageMenu } from "./message-menu";

/** Where the conversation goes on from an answer. */
export type AssistantForkTarget = "tab" | "workspace";

interface Props {
  onFork: (target: AssistantForkTarget) => Promise<unknown>;
  onOpenChange?: ((isOpen: boolean) => void) | undefined;
  testID?: string;
}

export const AssistantForkMenu = memo(function AssistantForkMenu({
  onFork,
  onOpenChange,
  testID = "assistant-fork-menu",
}: Props) {
  const { t } = useTranslation();
  return (
    <MessageMenu
      icon={GitFork}
      iconSize={ICON_SIZE.sm}
      label={t("message.actions.forkMenu")}
      choices={[
        { id: "tab", label: t("message.actions.forkInNewTab"), icon: GitFork, testID: `${testID}-new-tab` },
        {
          id: "workspace",
          label: t("message.actions.forkInNewWorkspace"),
          icon: GitFork,
          testID: `${testID}-new-workspace`,
        },
      ]}
      onChoose={onFork}
      onOpenChange={onOpenChange}
      align="start"
      testID={testID}
    />
  );
});
