import { Fragment, type MouseEvent, useState } from "react";
import { currentLanguage, LANGUAGE_OPTIONS, setLanguage, translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { readStoredSkin, SKINS, setAppSkin } from "@/lib/skins/skins";
import { PointPopoverMenu, SelectField } from "@/ui";
import { Attachments } from "./attachments";
import { Buttons } from "./buttons";
import { Faces } from "./faces";
import { Fields } from "./fields";
import { Layers } from "./layers";
import { Marks } from "./marks";
import { Mascots } from "./mascots";
import { CompactItems, Menus } from "./menus";
import { Replies } from "./replies";
import { Requests } from "./requests";
import { SidebarTools } from "./sidebar-tools";
import { Tools } from "./tools";

/** Every shared part of the interface in each of its states, to look at and to try by hand. */
export default function PrimitivesPage() {
  const isPhone = useIsPhoneLayout();
  const [skin, setSkin] = useState<string>(readStoredSkin);
  // Nobody is told that the language has changed: keeping it here draws the page again.
  const [language, setDrawnLanguage] = useState(currentLanguage);
  const [pointer, setPointer] = useState<{ readonly x: number; readonly y: number }>();
  const closeMenu = () => setPointer(undefined);

  function chooseSkin(name: string) {
    const chosen = SKINS.find(({ id }) => id === name);
    if (!chosen) return;
    setSkin(chosen.id);
    setAppSkin(chosen.id);
  }
  function openMenu(event: MouseEvent) {
    if (event.defaultPrevented) return;
    event.preventDefault();
    setPointer({ x: event.clientX, y: event.clientY });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a right click belongs to the whole page
    <div className={isPhone ? "phone-shell h-full overflow-y-auto" : "h-full overflow-y-auto"} onContextMenu={openMenu}>
      <main className="mx-auto max-w-275 p-4 md:p-6">
        <header className="mb-8 flex flex-wrap items-center gap-2">
          <h1 className="mr-auto font-semibold text-xl">Primitives</h1>
          <SelectField label="Skin" value={skin} onChange={({ target }) => chooseSkin(target.value)}>
            {SKINS.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </SelectField>
          <SelectField
            label="Language"
            value={language}
            onChange={({ target }) => setDrawnLanguage(setLanguage(target.value))}
          >
            {LANGUAGE_OPTIONS.map(({ code, label }) => (
              <option key={code} value={code}>
                {label}
              </option>
            ))}
          </SelectField>
        </header>
        <Fragment key={language}>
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
          </div>
        </Fragment>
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
