import { Plus, Unlink } from "lucide-react";
import { type ReactNode, useState } from "react";
import { MenuItem, MenuSection, MenuSeparator, Popover, PopoverMenu, usePopover } from "@/ui";
import type { DesignSession } from "../../model/session";
import { useDesignSession } from "../../session-context";
import { NameForm, type NameFormProps } from "./small-form";

const MENU_WIDTH = 240;

/** The content of a menu for text styles, colour styles or number variables. */
export interface TokenMenuContent {
  readonly heading: string;
  readonly choices: readonly {
    readonly id: string;
    readonly title: string;
    readonly detail: string;
    readonly icon?: ReactNode;
    readonly selected: boolean;
  }[];
  readonly emptyText?: string;
  readonly onPick: (id: string) => void;
  /** The form for a new item. It replaces the menu when the user chooses to create one. */
  readonly create?: Pick<NameFormProps, "label" | "placeholder" | "toName" | "isTaken"> & {
    readonly action: string;
    readonly detail: string;
    readonly run: (session: DesignSession, name: string) => void;
  };
  readonly detach?: {
    readonly title: string;
    readonly detail: string;
    readonly run: (session: DesignSession) => void;
  };
}

interface TokenMenuProps {
  readonly label: string;
  readonly align?: "start" | "end";
  /** Returns the menu's content. It is called only while the menu is open. */
  readonly content: () => TokenMenuContent;
  readonly children: (trigger: ReturnType<typeof usePopover<HTMLButtonElement>>["trigger"]) => ReactNode;
}

export function TokenMenu({ children, content, ...menuProps }: TokenMenuProps) {
  const menu = usePopover();
  return (
    <>
      {children(menu.trigger)}
      {menu.isOpen && <OpenMenu popover={{ ...menu.popover, ...menuProps, width: MENU_WIDTH }} {...content()} />}
    </>
  );
}

type OpenMenuProps = TokenMenuContent & { readonly popover: Omit<Parameters<typeof Popover>[0], "children"> };

function OpenMenu({ popover, heading, choices, emptyText, onPick, create, detach }: OpenMenuProps) {
  const session = useDesignSession();
  const [isNaming, setNaming] = useState(false);
  function closeAnd(act: () => void) {
    popover.onClose();
    act();
  }

  if (isNaming && create) {
    const { detail: _detail, run, ...formProps } = create;
    return (
      <Popover {...popover}>
        <NameForm {...formProps} onSubmit={(name) => closeAnd(() => run(session, name))} />
      </Popover>
    );
  }
  const hasList = choices.length > 0 || emptyText !== undefined;
  return (
    <PopoverMenu {...popover}>
      {hasList && (
        <MenuSection title={heading}>
          {choices.map(({ id, ...choice }) => (
            <MenuItem key={id} compact role="menuitemradio" {...choice} onClick={() => closeAnd(() => onPick(id))} />
          ))}
          {choices.length === 0 && (
            <div
              role="menuitem"
              aria-disabled
              tabIndex={-1}
              className="px-2 py-1 text-ink-secondary text-sm outline-none"
            >
              {emptyText}
            </div>
          )}
        </MenuSection>
      )}
      {hasList && (create || detach) && <MenuSeparator />}
      {create && (
        <MenuItem
          compact
          wrap
          icon={<Plus />}
          title={create.action}
          detail={create.detail}
          onClick={() => setNaming(true)}
        />
      )}
      {detach && (
        <MenuItem
          compact
          wrap
          icon={<Unlink />}
          title={detach.title}
          detail={detach.detail}
          onClick={() => closeAnd(() => detach.run(session))}
        />
      )}
    </PopoverMenu>
  );
}
