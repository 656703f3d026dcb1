import type { AppRole, DefaultApps } from "@shared/this-pc/worker-messages";
import { AppWindow, ChevronDown } from "lucide-react";
import { useId, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { MenuItem, SelectField } from "@/ui";
import { classNames } from "@/ui/class-names";

const ROLES: readonly { readonly role: AppRole; readonly name: string }[] = [
  { role: "browser", name: "Browser" },
  { role: "editor", name: "Editor" },
  { role: "terminal", name: "Terminal" },
];

export interface DefaultAppsMenuProps {
  readonly defaults: DefaultApps;
  readonly onChange: (result: Promise<unknown> | undefined) => void;
}

/** The apps that bots open files, addresses and commands with. */
export function DefaultAppsMenu({ defaults, onChange }: DefaultAppsMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  const { options } = defaults;
  const chosenApp = (role: AppRole) => options[role].find((app) => app.id === defaults[role]) ?? options[role][0];
  const names = ROLES.flatMap(({ role }) => chosenApp(role)?.name ?? []);
  return (
    <>
      <MenuItem
        role="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? id : undefined}
        icon={<AppWindow />}
        title="Default apps"
        detail={names.join(" · ") || "None found"}
        trailing={
          <ChevronDown
            className={classNames("size-3.5 text-ink-tertiary transition-transform", isOpen && "rotate-180")}
          />
        }
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <div id={id} className="grid gap-1 px-2 pb-2 pl-11.25">
          {ROLES.map(({ role, name }) => (
            // biome-ignore lint/a11y/noLabelWithoutControl: the select is inside
            <label key={role} className="flex items-center gap-2">
              <span className="w-17 flex-none text-ink-secondary">{name}</span>
              <SelectField
                value={chosenApp(role)?.id ?? ""}
                disabled={options[role].length === 0}
                className="min-w-0 flex-1"
                onChange={({ currentTarget }) =>
                  onChange(desktopBridge()?.localComputer?.setDefaults({ [role]: currentTarget.value }))
                }
              >
                {options[role].length === 0 && <option value="">None found</option>}
                {options[role].map((app) => (
                  <option key={app.id} value={app.id}>
                    {app.name}
                  </option>
                ))}
              </SelectField>
            </label>
          ))}
        </div>
      )}
    </>
  );
}
