import { useState } from "react";
import { isWeb } from "@/device/platform";
import { useRecommendedProjectPaths } from "@/replica/workspace/use-workspaces";
import { useAddProjectFlowRequest } from "@/navigation/use-add-project-flow";
import { addProjectFlowStore, type AddProjectFlowRequest } from "@/navigation/add-project-flow-store";
import { isControlFocused } from "@/ui/row/focused-control";
import {
  applyAvailableAddProjectHosts,
  backAddProjectPage,
  currentAddProjectPage,
  moveAddProjectSelection,
  openAddProjectFlow,
  setAddProjectActiveIndex,
  setAddProjectPageInput,
  updateAddProjectPage,
} from "./add-project-flow-state";
import { AddProjectInput } from "./add-project-input";
import { AddProjectPanel } from "./add-project-panel";
import { AddProjectResults } from "./add-project-results";
import { buildFlowOptions } from "./flow-options";
import { useAddProjectHosts } from "./use-add-project-hosts";
import { useAddProjectSteps } from "./use-add-project-steps";
import { useFlowSearches } from "./use-flow-searches";

/** Mounted once; the flow is opened in its store. */
export function AddProjectFlowHost() {
  const request = useAddProjectFlowRequest();
  return request && <AddProjectFlow key={request.id} request={request} />;
}

function AddProjectFlow({ request: { id, preferredHostId } }: { request: AddProjectFlowRequest }) {
  // A step may end when another request is open, which must stay.
  const close = () => addProjectFlowStore.getState().close(id);
  const hosts = useAddProjectHosts();
  const [state, setState] = useState(() => openAddProjectFlow(hosts, preferredHostId));
  if (state.hosts !== hosts) setState(applyAvailableAddProjectHosts(state, hosts, preferredHostId));

  const page = currentAddProjectPage(state);
  const host = state.hosts.find(({ serverId }) => "hostId" in page && serverId === page.hostId) ?? null;
  const searches = useFlowSearches(page, host);
  const projectPaths = useRecommendedProjectPaths("hostId" in page ? page.hostId : null);
  const steps = useAddProjectSteps({
    page,
    close,
    setStatus: (pageId, status) => setState((current) => updateAddProjectPage(current, pageId, status)),
  });
  const options = buildFlowOptions(page, {
    ...searches,
    hosts: state.hosts,
    host,
    projectPaths,
    steps,
    go: setState,
    close,
  });
  const chosenIndex = Math.max(0, Math.min(page.activeIndex, options.length - 1));
  const activeIndex = options[chosenIndex]?.disabled ? options.findIndex(({ disabled }) => !disabled) : chosenIndex;
  // What was typed for a repository can be used while the host still searches, and when it can't.
  const areRowsShown = page.kind === "github-search" || (!searches.isLoading && searches.error === null);

  function back() {
    const below = backAddProjectPage(state);
    if (below) setState(below);
    else close();
  }
  function confirm() {
    if (page.kind === "new-directory-name") return void steps.create(page.parentPath, page.name);
    const active = options[activeIndex];
    if (!active || active.disabled || page.isSubmitting) return undefined;
    // Nobody means a row that is not in sight, unless it is the very path that was typed.
    const isTyped = "query" in page && active.id === page.query.trim();
    return areRowsShown || isTyped ? active.select() : undefined;
  }
  /** The same keys everywhere. Answers whether the flow has a use for this one. */
  function handleKey(key: string): boolean {
    // Who went to a button with Tab means that one, and not the lit row.
    if (key === "Enter" && isControlFocused()) return false;
    if (key === "Escape") back();
    else if (key === "Enter") confirm();
    else if (key === "ArrowDown" || key === "ArrowUp") {
      const enabled = options.map(({ disabled }) => !disabled);
      const index = moveAddProjectSelection(activeIndex, enabled, key === "ArrowDown" ? "next" : "previous");
      setState((current) => setAddProjectActiveIndex(current, index));
    } else return false;
    return true;
  }

  return (
    <AddProjectPanel
      page={page}
      hostLabel={host?.label}
      hasPagesBelow={state.pages.length > 1}
      onKey={handleKey}
      onBack={back}
      onClose={close}
      input={
        <AddProjectInput
          key={page.id}
          page={page}
          onChangeText={(text) => setState((current) => setAddProjectPageInput(current, text))}
          // In a page the keys come through the panel.
          onKey={isWeb ? undefined : handleKey}
        />
      }
    >
      <AddProjectResults
        page={page}
        host={host}
        options={options}
        areRowsShown={areRowsShown}
        activeIndex={activeIndex}
        isLoading={searches.isLoading}
        searchError={searches.error}
        searchNotice={searches.notice}
      />
    </AddProjectPanel>
  );
}
