import { Cloud, Container, Globe, type LucideIcon, Monitor, MonitorOff, WandSparkles } from "lucide-react";
import type { ComputerPlace } from "@/lib/records/computer";

export const PLACE_ICONS: Readonly<Record<ComputerPlace, LucideIcon>> = {
  cloud: Cloud,
  vm: Container,
  local: Monitor,
  browser: Globe,
  auto: WandSparkles,
  off: MonitorOff,
};

/** The icon for where a thread runs. Show the place's label (`placeKey`) beside it or in a tooltip. */
export function PlaceIcon({ place, className }: { readonly place: ComputerPlace; readonly className?: string }) {
  const Icon = PLACE_ICONS[place];
  return <Icon className={className} />;
}
