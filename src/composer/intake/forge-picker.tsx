/*
 * Shows a searchable list of what the host finds on the forge and hands the chosen item to
 * `onToggle`. The typed text is kept here and trimmed into the query; the answer becomes options,
 * and a choice comes back as an option's id that is looked up among them. Whether an item is
 * already attached is read from `attachments` at drawing time, so the caller's list stays the one
 * record of it.
 */
import { useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import type { HostInstance } from "react-native";
import type { DaemonClient } from "@/client/daemon-client";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { getForgeItemKey, isAttachmentSelectedForForgeItem } from "@/session/forge-attachment";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import type { ComboboxOption } from "@/ui/combobox/combobox-options";
import { CircleDot, GitPullRequest } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useForgeSearchQuery } from "../attachments/forge/use-forge-search-query";
import { nameForgeItem } from "./forge-words";

interface Props {
  isOpen: boolean;
  onClose: () => void;
  anchorRef: RefObject<HostInstance | null>;
  client: DaemonClient | null;
  isConnected: boolean;
  serverId: string;
  cwd: string;
  supportsForgeSearch: boolean;
  /** Chooses the words for what the forge calls its change requests. */
  context: "mr" | undefined;
  attachments: readonly ComposerAttachment[];
  /** Attaches the item, or takes it out again. */
  onToggle: (item: ForgeSearchItem) => void;
}

/**
 * Carries the whole item along, since `onToggle` and the row's icon need more than an id and a
 * label.
 */
interface ForgeOption extends ComboboxOption {
  item: ForgeSearchItem;
}

/** Finds an issue or a change request on the repository's forge. */
export function ForgePicker({
  isOpen,
  onClose,
  anchorRef,
  isConnected,
  context,
  attachments,
  onToggle,
  ...host
}: Props) {
  const { t } = useTranslation();
  // Outlives a closing, because `isOpen` only hides the list while this component may stay
  // mounted. That is why `close` has to empty it.
  const [search, setSearch] = useState("");
  // Blanks at either end do not count: " fix " and "fix" ask the same question.
  const query = search.trim();
  // Nothing is asked of the host while the list is shut, the connection is gone or the folder is
  // blank.
  const enabled = isOpen && isConnected && host.cwd.trim() !== "";
  const { data, isFetching } = useForgeSearchQuery({ ...host, query, enabled });
  const options = (data?.items ?? []).map((item): ForgeOption => {
    // Reads like "#12 Title" where the forge's prefix is "#".
    const label = `${nameForgeItem(item).number} ${item.title}`;
    // The host has searched already, and more than the title: all that it found is to be seen.
    return { id: getForgeItemKey(item), label, description: query, item };
  });
  const close = () => {
    setSearch("");
    onClose();
  };
  return (
    <Combobox
      open={isOpen}
      onOpenChange={(next) => {
        // Only a closing is acted on here; opening is up to the owner of `isOpen`.
        if (!next) close();
      }}
      anchorRef={anchorRef}
      options={options}
      value=""
      onSelect={(id) => {
        // The list gives back an id alone. If no present option has it, nothing is toggled, yet
        // the list closes all the same.
        const chosen = options.find((option) => option.id === id);
        if (chosen) onToggle(chosen.item);
        close();
      }}
      onSearchQueryChange={setSearch}
      searchPlaceholder={t("composer.github.searchPlaceholder", { context })}
      title={t("composer.github.title", { context })}
      emptyText={isFetching ? t("composer.github.searching") : t("composer.github.noResults")}
      desktopPlacement="top-start"
      renderOption={({ option, active, onPress }) => {
        // The combobox types its options by the base shape, so this check is what makes `item`
        // known to the compiler.
        if (!("item" in option)) return <></>;
        const { item } = option;
        return (
          <ComboboxItem
            testID={`composer-github-option-${option.id}`}
            label={option.label}
            active={active}
            selected={isAttachmentSelectedForForgeItem(attachments, item)}
            leadingSlot={
              <ThemedIcon
                icon={item.kind === "change_request" ? GitPullRequest : CircleDot}
                size={ICON_SIZE.sm}
                color={foregroundMuted}
              />
            }
            onPress={onPress}
          />
        );
      }}
    />
  );
}
