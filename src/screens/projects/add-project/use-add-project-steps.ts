import { router } from "expo-router";
import { useRef } from "react";
import { toErrorMessage } from "@/base/error-message";
import { pickDirectory } from "@/device/pick-directory";
import { getOpenProjectFailureReason, registerProjectDescriptor } from "@/host-runtime/projects/open-project";
import { useCloneGithubProject, useOpenProject } from "@/host-runtime/projects/use-open-project";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { buildNewWorkspaceRoute } from "@/navigation/app-routes";
import type { WorkspaceProjectDescriptorPayload } from "@/protocol/project-records";
import type { ProjectCreateDirectoryErrorCode } from "@/protocol/project-messages";
import { sessionStore } from "@/session/session-store";
import type { AddProjectPage, GithubRepositoryChoice } from "./add-project-flow-state";

type PageStatus = Partial<Pick<AddProjectPage, "error" | "isSubmitting">>;
type StepResult = WorkspaceProjectDescriptorPayload | { error: string };

/** By host, while the app runs: people keep their repositories in one place. */
export const lastCloneParentByHost = new Map<string, string>();

/** In words of our own where the reason is known: hosts hand on what their operating system says. */
const creationFailures: Partial<Record<string, (name: string) => string>> = {
  invalid_name: () => "This can't be the name of a directory",
  directory_exists: (name) => `There is a directory or file "${name}" already`,
  parent_directory_not_found: () => "The parent directory is not there any more",
  permission_denied: () => "The host may not write into this parent directory",
} satisfies Partial<Record<ProjectCreateDirectoryErrorCode, (name: string) => string>>;

interface Options {
  page: AddProjectPage;
  setStatus: (pageId: number, status: PageStatus) => void;
  close: () => void;
}

/** The steps that end the flow with a project. One runs at a time, whatever is pressed meanwhile. */
export function useAddProjectSteps({ page, setStatus, close }: Options) {
  const hostId = "hostId" in page ? page.hostId : "";
  const client = useHostRuntimeClient(hostId);
  const openProject = useOpenProject(hostId);
  const cloneProject = useCloneGithubProject(hostId);
  const isRunning = useRef(false);
  const isBrowsing = useRef(false);

  async function run(step: () => Promise<StepResult>, describe: (error: unknown) => string): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    const { id } = page;
    setStatus(id, { isSubmitting: true, error: null });
    try {
      const result = await step();
      if ("error" in result) return setStatus(id, { isSubmitting: false, error: result.error });
      close();
      const { projectId, projectRootPath: sourceDirectory, projectDisplayName: displayName } = result;
      router.push(buildNewWorkspaceRoute({ serverId: hostId, projectId, sourceDirectory, displayName }));
    } catch (error) {
      setStatus(id, { isSubmitting: false, error: describe(error) });
    } finally {
      isRunning.current = false;
    }
  }

  const add = (path: string) =>
    run(
      async () => {
        const result = await openProject(path);
        if (result.ok) return result.project;
        const isMissing = getOpenProjectFailureReason(result) === "directory_not_found";
        return { error: isMissing ? "Directory not found" : "Unable to add project" };
      },
      () => "Unable to add project",
    );

  async function browse(): Promise<void> {
    if (isBrowsing.current) return;
    isBrowsing.current = true;
    try {
      const path = await pickDirectory();
      if (path !== null) await add(path);
    } catch {
      setStatus(page.id, { error: "Unable to browse for a directory" });
    } finally {
      isBrowsing.current = false;
    }
  }

  const clone = ({ cloneUrl, cloneProtocol }: GithubRepositoryChoice, parent: string) =>
    run(
      async () => {
        const result = await cloneProject(cloneUrl, parent, cloneProtocol);
        if (!result.ok) return { error: result.error || "Unable to clone repository" };
        lastCloneParentByHost.set(hostId, parent);
        return result.project;
      },
      (error) => (error instanceof Error ? toErrorMessage(error) : "Unable to clone repository"),
    );

  async function create(parentPath: string, typedName: string): Promise<void> {
    if (!client) return;
    const name = typedName.trim();
    if (["", ".", ".."].includes(name) || /[\\/\0]/.test(name)) {
      return setStatus(page.id, { error: "Enter a directory name" });
    }
    await run(
      async () => {
        const { project, error, errorCode } = await client.createProjectDirectory({ parentPath, name });
        if (error || !project) {
          return { error: creationFailures[errorCode ?? ""]?.(name) ?? (error || "Unable to create directory") };
        }
        registerProjectDescriptor({
          serverId: hostId,
          project,
          upsertProject: (...told) => getHostRuntimeStore().acceptProjectSnapshot(...told),
          setHasHydratedWorkspaces: sessionStore.getState().setHasHydratedWorkspaces,
        });
        return project;
      },
      () => "Unable to create directory",
    );
  }
  return { add, browse, clone, create };
}
