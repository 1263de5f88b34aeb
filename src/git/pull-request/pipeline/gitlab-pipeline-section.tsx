/*
 * Shows a GitLab pipeline as a section that folds, and the approvals badge that the header uses.
 * The section starts from a summary the caller already has, which is enough for the title, the
 * status icon and the link row. Opening it enables the query for stages and jobs; these are
 * counted for the pills in the head and listed stage by stage below. Pipeline, stage and job icons
 * go through the same classification, so equal statuses look alike at each level.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatDuration } from "@/base/time-text";
import { isPipelineActiveStatus } from "@/protocol/forge-statuses";
import type { CheckPipelineJob, CheckPipelineStage } from "@/protocol/pull-request-messages";
import { COUNTED_CHECK_PRESENTATIONS } from "@/replica/checkout/check-presentation";
import { CircleCheck, ExternalLink } from "@/ui/icons";
import { useExternalLink } from "@/ui/overlays/use-external-link";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { CheckPresentationIcon } from "../../checks/check-presentation-icon";
import { Section, sectionKitStyles } from "../../checks/section";
import { CheckPresentationSummaryPill } from "../../checks/summary-pill";
import {
  classifyGitlabPipelineJob,
  countGitlabPipelineJobs,
  type deriveGitlabApprovals,
  type deriveGitlabPipelineSummary,
} from "../../forge/gitlab-pipelines";
import { useGitLabPipeline } from "./use-gitlab-pipeline";

/** How many have approved a merge request, of how many who have to. */
export function GitlabApprovalsBadge({
  approvals: { given, required },
}: {
  /**
   * Derived from the function's return type, so it follows that function without a second
   * definition. Null is excluded: the caller has to decide that there is a badge to show before
   * drawing it.
   */
  approvals: NonNullable<ReturnType<typeof deriveGitlabApprovals>>;
}) {
  // The icon turns green once given reaches required: 2 of 2 and 3 of 2 are green, 1 of 2 is
  // muted. With nothing required, 0 of 0 is green as well.
  const { t } = useTranslation();
  return (
    <View testID="pr-pane-approvals" style={styles.approvals}>
      <ThemedIcon
        icon={CircleCheck}
        size={11}
        color={given >= required ? (colors) => colors.statusSuccess : foregroundMuted}
      />
      <Text style={styles.small}>{t("workspace.git.pr.approvals", { given, required })}</Text>
    </View>
  );
}

/**
 * Takes a bare status because pipelines and stages have no allowFailure of their own. They count
 * as not allowed to fail; a job passes its own flag, which can change how its failure is
 * classified.
 */
function PipelineStatusIcon({ status, allowFailure = false }: { status: string; allowFailure?: boolean }) {
  return <CheckPresentationIcon presentation={classifyGitlabPipelineJob({ status, allowFailure })} size={14} />;
}

/**
 * The first three fields say where the pipeline belongs. The component gathers them as the rest of
 * its props and spreads them into the query, so a field added here ends up there too unless it is
 * taken out by name.
 */
interface Props {
  serverId: string;
  cwd: string;
  changeRequestNumber: number;
  summary: NonNullable<ReturnType<typeof deriveGitlabPipelineSummary>>;
  /**
   * Does more than fold the section: it is also half of the condition for fetching the jobs.
   */
  open: boolean;
  onToggle: () => void;
  /**
   * When false, no jobs are asked for even with the section open; the link row still shows what
   * the summary knows.
   */
  canFetchCheckDetails: boolean;
}

/** A merge request's pipeline, stage by stage, in place of a list of checks. Closed, it asks for nothing. */
export function GitLabPipelineSection({ summary, open, onToggle, canFetchCheckDetails, ...place }: Props) {
  const { t } = useTranslation();
  const { id, rawStatus, url } = summary;
  // A hook has to run on each render, so a missing url is replaced by a text here, and the row
  // below is disabled instead.
  const link = useExternalLink(url ?? "");
  // Whether the query is live is judged by the summary's status, which can be newer or older than
  // the fetched jobs. The hook therefore also looks at the status in its own last answer before it
  // stops asking.
  const { data, isLoading, isPlaceholderData, isError } = useGitLabPipeline({
    ...place,
    pipelineId: id,
    enabled: open && canFetchCheckDetails,
    live: isPipelineActiveStatus(rawStatus),
  });
  // Jobs of all stages are put in one list before counting, so two stages with 3 and 4 jobs give
  // counts over 7. Until there is data the list is empty.
  const counts = countGitlabPipelineJobs(data?.stages.flatMap(({ jobs }) => jobs) ?? []);
  // Placeholder data is not yet the answer for this pipeline, so its counts stay out of the head.
  // The same goes for counts that are all 0; in both cases the pipeline's own icon stands in for
  // the pills.
  const hasCounts = !isPlaceholderData && Object.values(counts).some((count) => count > 0);
  const title = t("workspace.git.pr.sections.pipeline");
  return (
    <Section
      title={title}
      accessibilityLabel={rawStatus ? `${title}, ${rawStatus}` : title}
      open={open}
      onToggle={onToggle}
      summary={
        hasCounts ? (
          COUNTED_CHECK_PRESENTATIONS.map((presentation) => (
            <CheckPresentationSummaryPill
              key={presentation}
              presentation={presentation}
              count={counts[presentation]}
              testID={`pr-pane-pipeline-${presentation}`}
            />
          ))
        ) : (
          <PipelineStatusIcon status={rawStatus} />
        )
      }
    >
      <Pressable
        {...link}
        disabled={!url}
        testID="pr-pane-pipeline-link"
        style={[sectionKitStyles.checkRow, styles.row, url !== null && styles.hovers]}
      >
        <PipelineStatusIcon status={rawStatus} />
        <Text numberOfLines={1} style={sectionKitStyles.checkName}>
          Pipeline #{id}
        </Text>
        {rawStatus !== "" && <Text style={sectionKitStyles.checkWorkflow}>{rawStatus}</Text>}
        {url && (
          <View style={sectionKitStyles.checkTrailing}>
            <ThemedIcon icon={ExternalLink} size={12} color={foregroundMuted} />
          </View>
        )}
      </Pressable>
      {isLoading && <Note>{t("workspace.git.pr.empty.loadingPipeline")}</Note>}
      {data?.stages.length === 0 && <Note>{t("workspace.git.pr.empty.noJobs")}</Note>}
      {data?.stages.map((stage, index) => (
        <PipelineStageGroup key={index} stage={stage} />
      ))}
      {isError && !data && <Note>{t("workspace.git.pr.empty.pipelineJobsLoadFailed")}</Note>}
    </Section>
  );
}

/**
 * Takes plain text only, which lets the callers put a translated sentence straight between the
 * tags.
 */
const Note = ({ children }: { children: string }) => <Text style={sectionKitStyles.emptyText}>{children}</Text>;

/**
 * Jobs are keyed by their id, whereas the stages themselves are keyed by position in the section
 * above, so a stage component must not keep state that would have to follow a stage to another
 * place.
 */
function PipelineStageGroup({ stage: { name, status, jobs } }: { stage: CheckPipelineStage }) {
  return (
    <View>
      <View style={[sectionKitStyles.checkRow, styles.row]}>
        <PipelineStatusIcon status={status} />
        <Text numberOfLines={1} style={styles.stage}>
          {name}
        </Text>
      </View>
      {jobs.map((job) => (
        <PipelineJobRow key={job.id} job={job} />
      ))}
    </View>
  );
}

/**
 * The same parts are used twice, once for the eye and once joined into the spoken label. A part
 * that doesn't apply is false, which draws nothing and is dropped by the filter: a job with no
 * note and no duration reads as its name and status.
 */
function PipelineJobRow({ job }: { job: CheckPipelineJob }) {
  const { t } = useTranslation();
  const { name, status, allowFailure, url, durationSeconds } = job;
  const note = allowFailure && t("workspace.git.pr.empty.allowedToFail");
  // The formatter gets milliseconds, so 90 seconds go in as 90000. Null and 0 give false and not
  // "0", which would otherwise be drawn for a job that has not run yet.
  const duration = durationSeconds !== null && durationSeconds > 0 && formatDuration(durationSeconds * 1000);
  return (
    <Pressable
      {...useExternalLink(url ?? "")}
      // The glyph says nothing aloud.
      aria-label={[name, status, note, duration].filter(Boolean).join(", ")}
      disabled={!url}
      style={[sectionKitStyles.checkRow, styles.row, styles.job, url !== null && styles.hovers]}
    >
      <PipelineStatusIcon status={status} allowFailure={allowFailure} />
      <Text numberOfLines={1} style={sectionKitStyles.checkName}>
        {name}
      </Text>
      {note && <Text style={sectionKitStyles.checkWorkflow}>{note}</Text>}
      <View style={sectionKitStyles.checkTrailing}>
        {duration && <Text style={sectionKitStyles.checkDuration}>{duration}</Text>}
      </View>
    </Pressable>
  );
}

/**
 * The negative outline offset draws the focus ring 2 pixels inside the row, where neighbouring
 * rows and a clipping parent can't cover it. Hover colour is a style of its own because rows
 * without a url must not react to the pointer.
 */
const styles = StyleSheet.create(({ colors, fontWeight, spacing, text }) => ({
  approvals: { flexShrink: 0, flexDirection: "row", alignItems: "center", gap: spacing[1] },
  small: { color: colors.foregroundMuted, ...text.caption },
  row: { _web: { outlineOffset: -2 } },
  hovers: { _web: { _hover: { backgroundColor: colors.surfaceSidebarHover } } },
  stage: {
    flexShrink: 1,
    color: colors.foregroundMuted,
    ...text.caption,
    fontWeight: fontWeight.medium,
    textTransform: "uppercase",
    letterSpacing: 0.5,
  },
  job: { minHeight: 32, paddingLeft: spacing[8] },
}));
