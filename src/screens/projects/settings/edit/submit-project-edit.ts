/*
 * Carries out a project edit as up to three steps: load the picture behind an address, rename the
 * project, set its icon. Loading comes first, so an address that gives no picture fails before the
 * host has changed anything.
 */
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { importProjectIconFromUrl } from "./import-project-icon";
import type { ProjectEditFormError, ProjectEditSubmission } from "./project-edit-form";

/** Names the field whose change has failed. */
export class ProjectEditStepError extends Error {
  override readonly name = "ProjectEditStepError";
  readonly scope: ProjectEditFormError["scope"];

  constructor(scope: ProjectEditFormError["scope"], cause: unknown) {
    super(toErrorMessage(cause), { cause });
    this.scope = scope;
  }
}

async function step<Result>(scope: ProjectEditFormError["scope"], run: () => Promise<Result>): Promise<Result> {
  try {
    // The await has to stay: a promise returned without it would reject outside this try, and the
    // error would lose its field.
    return await run();
  } catch (error) {
    throw new ProjectEditStepError(scope, error);
  }
}

/** Takes one step after another. When one fails, the later ones are not taken. */
export async function submitProjectEdit({
  client,
  projectId,
  submission: { icon, rename },
}: {
  client: Pick<DaemonClient, "renameProject" | "setProjectIcon">;
  projectId: string;
  submission: ProjectEditSubmission;
}): Promise<void> {
  // An upload or the automatic icon passes through unchanged, and undefined means that the icon is
  // left alone.
  const source = await step("icon", async () => (icon?.type === "url" ? importProjectIconFromUrl(icon.url) : icon));
  if (rename) await step("name", () => client.renameProject(projectId, rename.customName));
  if (source) await step("icon", () => client.setProjectIcon(projectId, source));
}
