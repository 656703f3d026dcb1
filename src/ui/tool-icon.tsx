import {
  Bot,
  Brain,
  CircleQuestionMark,
  FileText,
  GraduationCap,
  ListChecks,
  type LucideIcon,
  Pencil,
  Plug,
  Search,
  ShoppingBag,
  Terminal,
  X,
} from "lucide-react";
import { type ToolIconClass, toolIcon } from "@/lib/tools/tool-icon";
import { PLACE_ICONS } from "./place-icon";

const ICONS: Readonly<Record<ToolIconClass, LucideIcon>> = {
  reasoning: Brain,
  search: Search,
  products: ShoppingBag,
  web: PLACE_ICONS.browser,
  document: FileText,
  edit: Pencil,
  terminal: Terminal,
  tasks: ListChecks,
  skill: GraduationCap,
  question: CircleQuestionMark,
  team: Bot,
  connector: Plug,
  computer: PLACE_ICONS.local,
  generic: PLACE_ICONS.auto,
};

export interface ToolIconProps {
  /** The tool's name as the agent runtime reports it. */
  readonly name: string;
  readonly failed?: boolean;
  readonly className?: string;
}

/** The icon of an agent tool. A failed call shows a cross instead. */
export function ToolIcon({ name, failed = false, className }: ToolIconProps) {
  const Icon = failed ? X : ICONS[toolIcon(name)];
  return <Icon className={className} />;
}
