import { CalendarClock, Plug, Sun } from "lucide-react";
import { useState } from "react";
import { SidebarToolsMenu } from "@/sidebar";
import { Specimen, States } from "./specimen";

const ITEMS = [
  { key: "today", label: "Today", icon: <Sun /> },
  { key: "routines", label: "Automations", icon: <CalendarClock />, attention: "danger" },
  { key: "connected-apps", label: "Connected apps", icon: <Plug />, separatorBefore: true },
] as const;

/** The tools in the sidebar's header. Their menu opens on hover; a click keeps it open. */
export function SidebarTools() {
  const [active, setActive] = useState<string>("today");
  const items = ITEMS.map((item) => ({
    ...item,
    isActive: item.key === active,
    onSelect: () => setActive(item.key),
  }));
  return (
    <Specimen name="SidebarToolsMenu">
      <States>
        <div className="w-75">
          <SidebarToolsMenu items={items} />
        </div>
        <SidebarToolsMenu items={items} isTile />
      </States>
    </Specimen>
  );
}
