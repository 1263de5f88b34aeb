/*
 * Draws the launch catalog as a menu: groups parted by lines, each with an optional heading, its
 * items, and an optional extra row at its end. The catalog supplies the labels, the disabled state
 * and the functions to run, while this component adds the pane in which a chosen item opens.
 */
import { Fragment } from "react";
import type { PanelHost } from "@/session/workspace-tabs/panel-hosts";
import {
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from "@/ui/menu/dropdown-menu";
import { LaunchItemIcon, LaunchItemShortcut } from "../launcher/launch-item-parts";
import type { WorkspaceTabLaunchPurpose } from "../launcher/launch-catalog";
import { useWorkspaceTabLaunchCatalog } from "../launcher/new-tab-launcher";

interface Props {
  serverId: string;
  purpose: WorkspaceTabLaunchPurpose;
  host: PanelHost;
  /** Where the chosen tab opens; without it in the pane in use. */
  paneId?: string;
}

/** All that a new tab can hold. */
export function WorkspaceNewTabMenuContent({ paneId, ...place }: Props) {
  // The pane is left out of the catalog's input and comes in only when an item is launched, so it
  // has no part in which items are listed.
  const groups = useWorkspaceTabLaunchCatalog(place);
  // Items and accessories share this prefix, so an id used twice in the menu would give two rows
  // the same test id.
  const testID = "workspace-new-tab-menu";
  return (
    <DropdownMenuContent side="bottom" align="start" offset={4} minWidth={200} testID={testID}>
      {groups.map(({ id, label, items, accessory }, index) => (
        <Fragment key={id}>
          {index > 0 && <DropdownMenuSeparator />}
          {label && <DropdownMenuLabel>{label}</DropdownMenuLabel>}
          {items.map((item) => (
            <DropdownMenuItem
              key={item.id}
              disabled={item.disabled}
              leading={<LaunchItemIcon item={item} size={14} />}
              trailing={item.shortcutActionId && <LaunchItemShortcut item={item} />}
              testID={`${testID}-${item.id}`}
              onSelect={() => item.launch({ kind: "open", ...(paneId && { paneId }) })}
            >
              {item.label}
            </DropdownMenuItem>
          ))}
          {accessory && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem testID={`${testID}-${accessory.id}`} onSelect={accessory.run}>
                {accessory.label}
              </DropdownMenuItem>
            </>
          )}
        </Fragment>
      ))}
    </DropdownMenuContent>
  );
}
