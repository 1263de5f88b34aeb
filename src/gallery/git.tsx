/*
 * Draws git controls from fixed input, so their looks can be compared side by side. The page asks
 * one hook for four sets of actions, which differ only in the live state laid over a common
 * default, and hands each set to a split button. The other two exhibits walk the lists of known
 * forges and check presentations, so a new entry in either list turns up here without a change.
 * The only state that a press changes on the page itself is whether the checks section is open.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  buildGitActions,
  GIT_ACTION_IDS,
  type GitActions,
  type GitActionRuntime,
} from "@/git/actions/git-action-model";
import { GitActionsSplitButton } from "@/git/actions/git-actions-split-button";
import { ToolbarLabelSelectTrigger } from "@/git/branches/toolbar-label-select-trigger";
import { CheckPresentationIcon } from "@/git/checks/check-presentation-icon";
import { Section, sectionKitStyles } from "@/git/checks/section";
import { CheckPresentationSummaryPill } from "@/git/checks/summary-pill";
import { ForgeBrandIcon, getForgeBrandColorMapping } from "@/git/forge/forge-brand-icon";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import { FORGE_IDS } from "@/protocol/forge";
import { COUNTED_CHECK_PRESENTATIONS } from "@/replica/checkout/check-presentation";
import { Upload } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { Exhibit, Row } from "./_layout";

/**
 * The summary pills use the counted presentations alone, while the rows use this longer list, so
 * the section has one row more than it has pills. The values also serve as React keys and must
 * stay distinct.
 */
const checks = [...COUNTED_CHECK_PRESENTATIONS, "ignored"] as const;

/** Those of a branch with something to push, as far as that has got. */
function useActions(live: Partial<GitActionRuntime> = {}): GitActions {
  const { t } = useTranslation();
  // The defaults come first and the caller's fields are spread last, so { status: "pending",
  // disabled: true } replaces those two and keeps the icon and the empty handler.
  const runtime = {
    disabled: false,
    status: "idle" as const,
    icon: <ThemedIcon icon={Upload} size={16} color={foregroundMuted} />,
    handler: () => {},
    ...live,
  };
  // Each id points to the same runtime object, so whichever action the model puts first shows the
  // state that was asked for. Object.fromEntries forgets which keys it was given, hence the cast
  // where the result is passed on.
  const all = Object.fromEntries(GIT_ACTION_IDS.map((id) => [id, runtime]));
  // One commit ahead of both the base and origin, behind neither, with a clean tree and no pull
  // request. The literals marked as const would otherwise widen to string and no longer fit the
  // model's unions.
  const input = {
    forgeFeaturesEnabled: true,
    forge: getForgePresentation("github"),
    autoMergeActionsEnabled: true,
    hasPullRequest: false,
    pullRequestUrl: null,
    pullRequestState: null,
    pullRequestIsDraft: false,
    pullRequestIsMerged: false,
    pullRequestMergeable: "UNKNOWN" as const,
    mergeCapability: null,
    hasRemote: true,
    isRuvakOwnedWorktree: false,
    isOnBaseBranch: false,
    hasUncommittedChanges: false,
    baseRefAvailable: true,
    baseRefLabel: "main",
    aheadCount: 1,
    behindBaseCount: 0,
    aheadOfOrigin: 1,
    behindOfOrigin: 0,
    shouldPromoteArchive: false,
    shipDefault: "pr" as const,
  };
  return buildGitActions(input, all as Record<(typeof GIT_ACTION_IDS)[number], GitActionRuntime>, t);
}

export default function GitPage() {
  const [isOpen, setIsOpen] = useState(true);
  // The hook calls useTranslation, so these four calls have to stay unconditional and in the same
  // order on each render. The idle set is used twice, the second time as a menu only.
  const idle = useActions();
  const pending = useActions({ status: "pending", disabled: true });
  const success = useActions({ status: "success" });
  const disabled = useActions({ disabled: true });
  return (
    <>
      <Exhibit title="What can be done next">
        <Row>
          <GitActionsSplitButton gitActions={idle} />
          <GitActionsSplitButton gitActions={pending} />
          <GitActionsSplitButton gitActions={success} />
          <GitActionsSplitButton gitActions={disabled} />
          <GitActionsSplitButton gitActions={idle} menuOnly />
        </Row>
        <View style={styles.narrow}>
          <ToolbarLabelSelectTrigger label="a-branch-with-a-name-that-says-it-all" />
        </View>
      </Exhibit>
      <Exhibit title="Forges">
        <Row>
          {[...FORGE_IDS, "another"].map((forge) => (
            <ForgeBrandIcon
              key={forge}
              iconKind={forge}
              size={24}
              colorMapping={getForgeBrandColorMapping(forge) ?? foregroundMuted}
            />
          ))}
        </Row>
      </Exhibit>
      <Exhibit title="Checks">
        <Section
          title="Checks"
          open={isOpen}
          onToggle={() => setIsOpen(!isOpen)}
          accessibilityLabel="Checks"
          summary={COUNTED_CHECK_PRESENTATIONS.map((presentation, index) => (
            <CheckPresentationSummaryPill key={presentation} count={index} presentation={presentation} />
          ))}
        >
          {checks.map((presentation) => (
            <View key={presentation} style={sectionKitStyles.checkRow}>
              <CheckPresentationIcon presentation={presentation} size={16} />
              <Text style={sectionKitStyles.checkName} numberOfLines={1}>
                {presentation}
              </Text>
              <Text style={sectionKitStyles.checkWorkflow}>CI</Text>
              <View style={sectionKitStyles.checkTrailing}>
                <Text style={sectionKitStyles.checkDuration}>1m 20s</Text>
              </View>
            </View>
          ))}
        </Section>
      </Exhibit>
    </>
  );
}

/**
 * Narrow on purpose: the long branch name has to cope with 160 units of width.
 */
const styles = StyleSheet.create({ narrow: { flexDirection: "row", width: 160 } });
