/*
 * Draws what a plugin's button opens: a popover with the plugin's component, or a menu whose items
 * act or lead to further pages. A path of item ids, empty at the button itself, ties the parts
 * together: it yields the page id, and the store follows it to the action. The pages are built
 * ahead by walking the nested menus, and a menu item refers to its page by id alone. Each body
 * brings its own error boundary and environment, since it may be drawn away from the button.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSubTrigger,
  useDropdownMenuClose,
} from "@/ui/menu/dropdown-menu";
import type { MenuPageEntry } from "@/ui/menu/menu-surface-props";
import { renderFailure, SurfaceErrorBoundary } from "../boundaries/surface-error-boundary";
import { buttonPageId, type PluginButton, type PluginButtonBehavior } from "../records/buttons";
import type { PluginButtonIcon } from "../records/component-props";
import { ButtonEnvironment, useButtonProps, type ButtonView } from "./button-environment";
import { ButtonIcon } from "./button-icon";
import { listPagedItems, visibleMenuItems } from "./menu-entries";
import { pluginButtonStore } from "./plugin-button-store";

type Path = readonly string[];

/** Runs the action that the path leads to. */
export function pressButton({ entry, toast }: ButtonView, path: Path): void {
  // The store's promise fails as the action does, so it is caught here and shown as a toast.
  // String(error) steps in when no message can be read from the error.
  pluginButtonStore.run(entry.key, path).catch((error: unknown) => toast.error(toErrorMessage(error) || String(error)));
}

interface BodyProps {
  view: ButtonView;
  /**
   * The behavior found at the path, which for a nested page is the item's and not the button's.
   */
  behavior: PluginButtonBehavior;
  path: Path;
}

/** Menus leave no room around what stands in them. */
export const renderFailureInMenu = (message: string) => <View style={styles.popover}>{renderFailure(message)}</View>;

/** What opens below a button, or beside an item of its menu. */
export function ButtonSurfaceBody(props: BodyProps) {
  // The error boundary stands outside the environment, so a failure while the environment is drawn
  // is caught as well. A new behavior object clears an earlier failure.
  const { view, behavior } = props;
  return (
    <SurfaceErrorBoundary installation={view.entry.installation} Surface={behavior} renderError={renderFailureInMenu}>
      <ButtonEnvironment view={view}>
        <ButtonBody {...props} />
      </ButtonEnvironment>
    </SurfaceErrorBoundary>
  );
}

function ButtonBody({ view, behavior, path }: BodyProps) {
  const { entry } = view;
  if (behavior.kind === "popover") return <PopoverBody view={view} Content={behavior.Content} />;
  // An action has nothing to open, and a kind that is not known draws nothing either.
  if (behavior.kind !== "menu") return null;
  return visibleMenuItems(behavior.items).map((item) =>
    item.kind === "separator" ? (
      <DropdownMenuSeparator key={item.id} />
    ) : (
      <ButtonMenuItem
        key={item.id}
        view={view}
        button={item}
        path={[...path, item.id]}
        pageId={buttonPageId(entry, [...path, item.id])}
        disabled={entry.pending || Boolean(entry.button.disabled) || item.disabled === true}
      />
    ),
  );
}

type PopoverContent = Extract<PluginButtonBehavior, { kind: "popover" }>["Content"];

/**
 * A component of its own because it calls hooks, which ButtonBody could not do after choosing by
 * kind.
 */
function PopoverBody({ view, Content }: { view: ButtonView; Content: PopoverContent }) {
  const props = useButtonProps(view.entry);
  // Handed over after the spread props, so nothing in the button's context can take its place.
  const close = useDropdownMenuClose();
  return (
    <View style={styles.popover}>
      <Content {...props} close={close} />
    </View>
  );
}

interface ItemProps {
  view: ButtonView;
  button: Pick<PluginButton, "title" | "behavior"> & { icon?: PluginButtonIcon };
  path: Path;
  /**
   * Has to equal the id that buttonPages gives for the same path, or the item would lead to no
   * page.
   */
  pageId: string;
  disabled: boolean;
}

/** Acts, or opens its page. */
export function ButtonMenuItem({ view, button: { title, icon, behavior }, path, pageId, disabled }: ItemProps) {
  const leading = icon && <ButtonIcon entry={view.entry} icon={icon} />;
  // The same test by which listPagedItems picks items, so each visible item that opens something
  // has a page.
  if (behavior.kind !== "action") {
    return (
      <DropdownMenuSubTrigger id={pageId} leading={leading} disabled={disabled}>
        {title}
      </DropdownMenuSubTrigger>
    );
  }
  return (
    <DropdownMenuItem leading={leading} disabled={disabled} onSelect={() => pressButton(view, path)}>
      {title}
    </DropdownMenuItem>
  );
}

/** The pages of all items below, each before those that it leads to. */
export function buttonPages(view: ButtonView, behavior: PluginButtonBehavior, path: Path = []): MenuPageEntry[] {
  // Ends the recursion: only menus have items below them.
  if (behavior.kind !== "menu") return [];
  return listPagedItems(behavior.items).flatMap((item) => {
    // A new array per item, so siblings do not share a path. With an item "more" holding a popover
    // "info", the pages come out for ["more"] and then ["more", "info"].
    const below = [...path, item.id];
    const page = {
      id: buttonPageId(view.entry, below),
      title: item.title,
      hoverIntent: item.behavior.kind === "menu",
      content: <ButtonSurfaceBody view={view} behavior={item.behavior} path={below} />,
    };
    return [page, ...buttonPages(view, item.behavior, below)];
  });
}

const styles = StyleSheet.create(({ spacing }) => ({ popover: { gap: spacing[2], padding: spacing[3] } }));
