import { type MouseEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { PointPopoverMenu } from "@/ui";
import { classNames } from "@/ui/class-names";
import { AppearanceControls } from "./appearance-controls";
import { ScreenIndex } from "./screen-index";
import { Attachments } from "./specimens/attachments";
import { Buttons } from "./specimens/buttons";
import { Faces } from "./specimens/faces";
import { Fields } from "./specimens/fields";
import { GoalRuns } from "./specimens/goal-runs";
import { Layers } from "./specimens/layers";
import { Marks } from "./specimens/marks";
import { Mascots } from "./specimens/mascots";
import { CompactItems, Menus } from "./specimens/menus";
import { Replies } from "./specimens/replies";
import { Requests } from "./specimens/requests";
import { RoutineRuns } from "./specimens/routine-runs";
import { SidebarTools } from "./specimens/sidebar-tools";
import { Tools } from "./specimens/tools";

/** `/gallery`: the index of screens, followed by every shared component in each of its states. */
export function OverviewPage() {
  const isPhone = useIsPhoneLayout();
  useLanguage();
  const [pointer, setPointer] = useState<{ readonly x: number; readonly y: number }>();
  const closeMenu = () => setPointer(undefined);

  function openMenu(event: MouseEvent) {
    if (event.defaultPrevented) return;
    event.preventDefault();
    setPointer({ x: event.clientX, y: event.clientY });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the sample context menu opens anywhere on the page
    <div className={classNames("h-full overflow-y-auto", isPhone && "phone-shell")} onContextMenu={openMenu}>
      <main className="mx-auto max-w-275 p-4 md:p-6">
        <header className="mb-8 flex flex-wrap items-center gap-2">
          <h1 className="mr-auto font-semibold text-xl">Component gallery</h1>
          <AppearanceControls />
        </header>
        <ScreenIndex />
        <div className="gap-8 md:mb-10 md:columns-2">
          <Buttons />
          <Marks />
          <Menus />
          <Layers />
          <Fields />
          <Faces />
        </div>
        <Replies />
        <div className="gap-8 md:mb-10 md:columns-2">
          <SidebarTools />
          <Tools />
          <Requests />
          <Attachments />
          <RoutineRuns />
          <GoalRuns />
        </div>
        <Mascots />
      </main>
      {pointer && (
        <PointPopoverMenu at={pointer} label={translate("chat.messageActions")} width={232} onClose={closeMenu}>
          <CompactItems onPick={closeMenu} />
        </PointPopoverMenu>
      )}
    </div>
  );
}
