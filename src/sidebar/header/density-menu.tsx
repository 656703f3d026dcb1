import { Rows2, Rows3, Rows4 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { IconButton, MenuItem, MenuSection, PopoverMenu, usePopover } from "@/ui";
import { DENSITIES, type Density } from "../density";

const NAMES = {
  comfortable: "sidebar.density.comfortable",
  compact: "sidebar.density.compact",
  icons: "sidebar.density.iconsOnly",
} as const;

const ICONS = { comfortable: <Rows2 />, compact: <Rows3 />, icons: <Rows4 /> };

export interface DensityMenuProps {
  readonly density: Density;
  readonly opensBeside: boolean;
  readonly onChoose: (density: Density) => void;
}

export function DensityMenu({ density, opensBeside, onChoose }: DensityMenuProps) {
  const menu = usePopover();
  const title = translate("sidebar.density.title");
  return (
    <>
      <IconButton icon={<Rows3 />} label={translate("sidebar.density.chooseAria")} hint={title} {...menu.trigger} />
      <PopoverMenu
        label={title}
        side={opensBeside ? "right" : "bottom"}
        align={opensBeside ? "start" : "end"}
        width={224}
        {...menu.popover}
      >
        <MenuSection title={title}>
          {DENSITIES.map((name) => (
            <MenuItem
              key={name}
              compact
              role="menuitemradio"
              icon={ICONS[name]}
              title={translate(NAMES[name])}
              selected={name === density}
              onClick={() => {
                menu.close();
                onChoose(name);
              }}
            />
          ))}
        </MenuSection>
      </PopoverMenu>
    </>
  );
}
