/*
 * Shows the host of the new workspace as a badge and lets a person pick another from a list
 * anchored to it. Badge and list share one open state kept here, while the chosen host belongs to
 * the parent: a pick goes out through `onSelect`, and the new choice shows once it comes back as
 * `serverId`.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { HostInstance } from "react-native";
import { HostPicker } from "@/chrome/host-picker";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import { nameHost } from "@/host-runtime/hosts/host-names";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { PickerBadge } from "./picker-badge";

interface Props {
  hosts: readonly HostProfile[];
  serverId: string;
  disabled: boolean;
  onSelect: (serverId: string) => void;
}

/**
 * An empty `hosts` makes the badge read "Host", and `nameHost` is not asked.
 */
export function HostControl({ hosts, serverId, disabled, onSelect }: Props) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  return (
    <HostPicker
      hosts={hosts}
      value={serverId}
      onSelect={(id) => {
        // The parent hears of the pick before the list closes.
        onSelect(id);
        setOpen(false);
      }}
      open={isOpen}
      onOpenChange={setOpen}
      anchorRef={anchor}
      desktopMinWidth={200}
    >
      <PickerBadge
        ref={anchor}
        accessibilityLabel="Host"
        tooltip={t("newWorkspace.tooltips.host")}
        icon={<HostStatusDotSlot serverId={serverId} />}
        label={hosts.length > 0 ? nameHost(hosts, serverId) : "Host"}
        disabled={disabled}
        isOpen={isOpen}
        onPress={() => setOpen(true)}
      />
    </HostPicker>
  );
}
