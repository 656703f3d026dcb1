import { ChevronLeft, ChevronRight, X } from "lucide-react";
import { Suspense, useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { shortcutLabel } from "@/lib/keyboard/shortcuts";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { pushBackHandler } from "@/lib/overlays/back-handlers";
import { isFocusLost } from "@/lib/overlays/focus";
import { useAppStore, useDispatch } from "@/store";
import { IconButton, ListRow } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";
import { PANELS } from "./panels";
import { SectionNav } from "./section-nav";
import { offeredSections, requestedSection, type SettingsSection, settingsSectionMatches } from "./sections";

/** The app-wide settings: a searchable list of sections beside the panel of one. The phone shows them as two steps. */
export function AppSettingsDialog() {
  const dispatch = useDispatch();
  const stored = useAppStore(({ appSettingsSection }) => appSettingsSection);
  const offered = offeredSections(useAppStore(({ config }) => config));
  const isPhone = useIsPhoneLayout();
  const [search, setSearch] = useSearchText();
  /**
   * The value of `stored` when the phone layout began to show the list of sections. Undefined once a section is open.
   */
  const [listedAt, setListedAt] = useState<string | undefined>(stored);
  if (listedAt !== undefined && listedAt !== stored) setListedAt(undefined);

  const requested = requestedSection(stored);
  const shown = offered.find(({ id }) => id === requested) ?? offered[0];
  const matching = offered.filter((section) => settingsSectionMatches(section, search));
  const substitute = matching.some(({ id }) => id === requested) ? undefined : matching[0]?.id;
  useEffect(() => {
    if (substitute) dispatch({ type: "toggleAppSettings", open: true, section: substitute });
  }, [substitute, dispatch]);

  const close = () => dispatch({ type: "toggleAppSettings", open: false });
  function openSection({ id }: SettingsSection) {
    setListedAt(undefined);
    dispatch({ type: "toggleAppSettings", open: true, section: id });
  }
  const isListStep = isPhone && listedAt !== undefined;
  useEffect(
    () => (isPhone && !isListStep ? pushBackHandler(() => setListedAt(stored)) : undefined),
    [isPhone, isListStep, stored],
  );
  const Panel = shown && PANELS[shown.id];
  const title = translate(shown && !isListStep ? shown.labelKey : "settings.title");
  const closeLabel = translate("settings.close");
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={translate("settings.title")}
      onClose={close}
      focus={(panel) => panel.querySelector("input")}
      backdropClassName={classNames(
        "items-center justify-center sm:p-3",
        isPhone && "phone-overlay phone-overlay--screen",
      )}
      className={classNames(
        "flex size-full overflow-hidden bg-card shadow-lg sm:rounded-xl",
        "transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0",
        shown?.id === "engines" ? "sm:max-h-180 sm:max-w-260" : "sm:max-h-140 sm:max-w-215",
      )}
    >
      <SectionNav sections={matching} current={shown} search={search} onSearch={setSearch} onOpen={openSection} />
      <div className="flex min-w-0 flex-1 flex-col pt-[env(safe-area-inset-top)]">
        <header className="flex h-13.5 flex-none items-center gap-1 pr-3 pl-6 phone:pl-4">
          {isPhone && !isListStep && (
            <IconButton
              className="-ml-3"
              icon={<ChevronLeft />}
              label={translate("phone.back")}
              onClick={() => setListedAt(stored)}
            />
          )}
          <h2
            key={title}
            ref={focusIfLost}
            tabIndex={-1}
            className="min-w-0 flex-1 truncate font-semibold text-xl outline-none"
          >
            {title}
          </h2>
          <IconButton
            icon={<X />}
            label={closeLabel}
            hint={`${closeLabel} (${shortcutLabel("close-panel")})`}
            onClick={close}
          />
        </header>
        {isListStep ? (
          <PhoneSectionList
            sections={offered}
            onOpen={(section) => {
              setSearch("");
              openSection(section);
            }}
          />
        ) : (
          <div
            key={shown?.id}
            className="scroll-edges relative min-h-0 flex-1 space-y-4 overflow-y-auto px-6 pt-1 pb-6 phone:px-4"
          >
            <Suspense>{Panel && <Panel />}</Suspense>
          </div>
        )}
      </div>
    </ModalLayer>
  );
}

/** Each step on the phone removes the button that opened it. Screen readers then continue at the new step's title. */
function focusIfLost(heading: HTMLElement | null): void {
  if (isFocusLost()) heading?.focus({ preventScroll: true });
}

interface PhoneSectionListProps {
  readonly sections: readonly SettingsSection[];
  readonly onOpen: (section: SettingsSection) => void;
}

function PhoneSectionList({ sections, onOpen }: PhoneSectionListProps) {
  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-1">
      {sections.map((section) => (
        <ListRow
          key={section.id}
          icon={<section.icon />}
          label={translate(section.labelKey)}
          onClick={() => onOpen(section)}
        >
          <ChevronRight className="text-ink-tertiary" />
        </ListRow>
      ))}
    </div>
  );
}

/** The search text. A request from the desktop shell clears it, so that it cannot hide the requested section. */
function useSearchText() {
  const [search, setSearch] = useState("");
  useEffect(() => desktopBridge()?.onOpenAppSettings?.(() => setSearch("")), []);
  useEffect(() => desktopBridge()?.environments?.onOpenSettings(() => setSearch("")), []);
  return [search, setSearch] as const;
}
