import type { ReactNode } from "react";
import { ScreenHeader } from "./screen-header";
import { ScreenTitle } from "./screen-title";
import { SidebarMenuToggle } from "./sidebar-menu-toggle";

interface Props {
  title?: string;
  rightContent?: ReactNode;
  borderless?: boolean;
}

/** The header of a screen that is reached from the sidebar. */
export function MenuHeader({ title, rightContent, borderless }: Props) {
  return (
    <ScreenHeader
      left={
        <>
          <SidebarMenuToggle />
          {title && <ScreenTitle>{title}</ScreenTitle>}
        </>
      }
      right={rightContent}
      borderless={borderless}
    />
  );
}
