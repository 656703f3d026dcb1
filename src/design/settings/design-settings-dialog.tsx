import { Settings, X } from "lucide-react";
import { Suspense, useId, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import { IconButton } from "@/ui";
import { ModalLayer } from "@/ui/modal-layer";
import { ToolbarButton } from "../chrome/header-bar";
import { AgentToolsConnection } from "./agent-tools-connection";
import { AppearanceSettings } from "./appearance-settings";
import { ChatSettings } from "./chat-settings";

const ConnectionSettings = lazy(() => import("./connection-settings"));

const SECTIONS = [
  { id: "appearance", label: "Appearance", Panel: AppearanceSettings },
  { id: "chats", label: "Chats", Panel: ChatSettings },
  { id: "connections", label: "Connections", Panel: ConnectionSettings },
  { id: "agents", label: "Connect another agent", Panel: AgentToolsConnection },
] as const;

/** The settings button in the header, with the dialog that it opens. */
export function DesignSettings() {
  const [isOpen, setOpen] = useState(false);
  const [sectionId, setSectionId] = useState<(typeof SECTIONS)[number]["id"]>("appearance");
  return (
    <>
      <ToolbarButton
        label="Design settings"
        icon={<Settings />}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
      />
      {isOpen && <DesignSettingsDialog sectionId={sectionId} onSection={setSectionId} onClose={() => setOpen(false)} />}
    </>
  );
}

interface SettingsDialogProps {
  readonly sectionId: (typeof SECTIONS)[number]["id"];
  readonly onSection: (id: (typeof SECTIONS)[number]["id"]) => void;
  readonly onClose: () => void;
}

function DesignSettingsDialog({ sectionId, onSection, onClose }: SettingsDialogProps) {
  const titleId = useId();
  const { label, Panel } = SECTIONS.find(({ id }) => id === sectionId) ?? SECTIONS[0];
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-labelledby={titleId}
      onClose={onClose}
      backdropClassName="items-center justify-center p-6"
      className="flex h-[min(35rem,100dvh-3rem)] w-full max-w-195 overflow-clip rounded-xl bg-card shadow-lg transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0 max-sm:flex-col"
    >
      <nav
        aria-labelledby={titleId}
        className="flex w-48 flex-none flex-col gap-0.5 border-r bg-panel p-3 max-sm:w-full max-sm:border-r-0 max-sm:border-b"
      >
        <h2 id={titleId} className="px-2 pt-1 pb-3 font-semibold">
          Design settings
        </h2>
        {SECTIONS.map((section) => (
          <button
            key={section.id}
            type="button"
            aria-current={section.id === sectionId ? "page" : undefined}
            className="rounded-md px-2 py-1.5 text-start transition-colors hover:bg-raised aria-[current=page]:bg-raised aria-[current=page]:font-medium"
            onClick={() => onSection(section.id)}
          >
            {section.label}
          </button>
        ))}
      </nav>
      <div className="flex min-h-0 min-w-0 flex-1 flex-col">
        <header className="flex items-center justify-between gap-4 pt-4 pr-4 pb-2 pl-6">
          <h3 className="font-semibold text-xl">{label}</h3>
          <IconButton icon={<X />} label="Close" onClick={onClose} />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-6 pb-6">
          <Suspense>
            <Panel />
          </Suspense>
        </div>
      </div>
    </ModalLayer>
  );
}
