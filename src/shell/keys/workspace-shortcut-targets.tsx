/*
 * Keeps the shortcut targets in the keyboard store in step with the projects of all hosts, and
 * empties them on unmount; it draws nothing.
 */
import { useEffect, useMemo } from "react";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import { useHosts } from "@/host-runtime/use-hosts";
import { getListedWorkspaces } from "@/screens/first-light/listed-workspaces";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";

/** Gives the first nine workspaces of the list their numbers. */
export function WorkspaceShortcutTargets(): null {
  const hosts = useHosts();
  const projects = useHostProjects(useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]));
  useEffect(() => {
    const { setSidebarShortcutWorkspaceTargets } = keyboardShortcutsStore.getState();
    // Cut after flattening: the nine are counted across all projects, not within each one.
    setSidebarShortcutWorkspaceTargets(projects.flatMap(getListedWorkspaces).slice(0, 9));
    return () => setSidebarShortcutWorkspaceTargets([]);
  }, [projects]);
  return null;
}
