/*
 * Warns that a setup is blocked, names the repository it comes from and, where the host has the
 * workspaceSetupRun feature, offers a button that asks the host to run it. The press goes through
 * useSingleAttempt, whose busy flag drives the button and whose error text fills a second alert
 * below the warning. Nothing here changes the setup's status, so the notice stays until the parent
 * renders something else.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import type { WorkspaceSetupSnapshot } from "@/protocol/workspace-records";
import { useHostFeature } from "@/session/host-features";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { useSingleAttempt } from "@/ui/use-single-attempt";

interface Props extends WorkspacePlace {
  source: NonNullable<WorkspaceSetupSnapshot["blockedSource"]>;
}

/** Someone else's code runs only when the person says so. */
export function BlockedSetupNotice({ serverId, workspaceId, source }: Props) {
  const { t } = useTranslation();
  const client = useHostRuntimeClient(serverId);
  const canRun = useHostFeature(serverId, "workspaceSetupRun");
  const { isBusy: isStarting, error, setError, run } = useSingleAttempt();
  const start = () =>
    run(async () => {
      // Without a client the call is skipped and the answer is undefined, so no error is set here.
      const answer = await client?.runWorkspaceSetup(workspaceId);
      // A refusal arrives as a normal answer and not as a rejection, so it has to be put into the
      // error state by hand.
      if (answer?.error) setError(answer.error);
    }, t("workspace.setup.blocked.runFailed"));
  return (
    <View style={styles.notices}>
      <Alert
        size="sm"
        variant="warning"
        title={t("workspace.setup.blocked.title")}
        description={t("workspace.setup.blocked.description", { repository: source.headRepository })}
        testID="workspace-setup-blocked"
      >
        {canRun && (
          <Button size="sm" variant="default" loading={isStarting} onPress={() => void start()}>
            {t("workspace.setup.blocked.run")}
          </Button>
        )}
      </Alert>
      {error !== "" && <Alert size="sm" variant="error" title={error} />}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({ notices: { gap: spacing[2] } }));
