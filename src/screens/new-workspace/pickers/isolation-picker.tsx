/*
 * Lets a person choose between a local folder and a worktree for the new workspace, from a badge
 * that opens a two-row list. The choice itself is the parent's; only whether the list is open is
 * kept here.
 */
import { useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { HostInstance } from "react-native";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import { Folder, GitBranch } from "@/ui/icons";
import type { Isolation } from "../use-workspace-isolation";
import { BadgeIcon, PickerBadge } from "./picker-badge";

/**
 * Keyed by the isolation values, so the badge and the rows draw the same icon for the same choice.
 */
const icons = { local: Folder, worktree: GitBranch };

interface Props {
  isolation: Isolation;
  disabled: boolean;
  onSelect: (isolation: Isolation) => void;
}

export function IsolationPicker({ isolation, disabled, onSelect }: Props) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  // The ids double as the last part of the translation keys. The array stays the same between
  // renders until `t` changes.
  const options = useMemo(
    () => (["local", "worktree"] as const).map((id) => ({ id, label: t(`newWorkspace.isolation.${id}`) })),
    [t],
  );
  return (
    <>
      <PickerBadge
        ref={anchor}
        accessibilityLabel="Workspace isolation"
        tooltip={t("newWorkspace.tooltips.isolation")}
        icon={<BadgeIcon icon={icons[isolation]} />}
        label={t(`newWorkspace.isolation.${isolation}`)}
        disabled={disabled}
        isOpen={isOpen}
        onPress={() => setOpen(true)}
      />
      <Combobox
        options={options}
        value={isolation}
        onSelect={(id) => {
          // The list hands back a plain string, which is narrowed here to an `Isolation`:
          // "worktree" stays as it is, and any other id counts as "local".
          onSelect(id === "worktree" ? "worktree" : "local");
          setOpen(false);
        }}
        anchorRef={anchor}
        open={isOpen}
        onOpenChange={setOpen}
        title={t("newWorkspace.isolation.label")}
        desktopPlacement="bottom-start"
        renderOption={({ option: { id, label }, ...row }) => (
          <ComboboxItem
            {...row}
            label={label}
            leadingSlot={<BadgeIcon icon={icons[id === "worktree" ? "worktree" : "local"]} />}
            disabled={disabled}
          />
        )}
      />
    </>
  );
}
