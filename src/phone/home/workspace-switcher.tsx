import { Check, ChevronDown, Laptop } from "lucide-react";
import { useEffect, useState } from "react";
import { IdeRemoteDialog, useIdePendingApprovals } from "@/code-remote";
import { currentBrand } from "@/lib/brand/brand";
import { watchIdePairingLinks } from "@/lib/phone/pairing-links";
import { Badge, BottomSheet, ListRow } from "@/ui";
import { BrandMark } from "@/ui/brand-mark";
import { classNames } from "@/ui/class-names";
import { useIsCurrentScreen } from "../stack/phone-screen-stack";

/** The home screen's title. It leads to the chats of Orvane Code on the user's computer. */
export function WorkspaceSwitcher({ isCompact }: { readonly isCompact: boolean }) {
  const [isChoosing, setChoosing] = useState(false);
  const [isRemoteOpen, setRemoteOpen] = useState(false);
  const [pairingLink, setPairingLink] = useState<string>();
  const approvals = useIdePendingApprovals(isRemoteOpen);
  useEffect(
    () =>
      watchIdePairingLinks((link) => {
        setPairingLink(link);
        setRemoteOpen(true);
      }),
    [],
  );
  const isCurrent = useIsCurrentScreen();
  const [wasCurrent, setWasCurrent] = useState(isCurrent);
  if (isCurrent !== wasCurrent) {
    setWasCurrent(isCurrent);
    // Close Orvane Code when a tapped notification opens a thread, which it would cover.
    if (!isCurrent) setRemoteOpen(false);
  }
  const { name } = currentBrand();
  return (
    <>
      <h1 className="flex min-w-0 flex-1">
        <button
          type="button"
          aria-label={`${name}. Switch to Orvane Code`}
          className="-mx-1.5 flex min-h-11 min-w-0 items-center gap-2.5 rounded-md px-1.5 active:bg-raised"
          onClick={() => setChoosing(true)}
        >
          <BrandMark
            className={classNames("flex-none transition-[width,height] duration-fold", isCompact ? "size-6" : "size-8")}
          />
          <span
            className={classNames(
              "truncate font-semibold transition-[font-size] duration-fold",
              isCompact ? "text-xl" : "text-3xl",
            )}
          >
            {name}
          </span>
          <ChevronDown className="size-4! text-ink-tertiary" />
        </button>
      </h1>
      {approvals > 0 && <Badge label="Waiting in Orvane Code:">{approvals}</Badge>}
      <BottomSheet open={isChoosing} title="Switch to" onClose={() => setChoosing(false)}>
        <ListRow
          icon={<BrandMark className="size-5" />}
          label={name}
          hint="Your bots and their threads"
          active
          onClick={() => setChoosing(false)}
        >
          <Check className="text-accent-text" />
        </ListRow>
        <ListRow
          icon={<Laptop />}
          label="Orvane Code"
          hint={approvals > 0 ? `${approvals} waiting for you on your computer` : "Your computer's chats, live"}
          onClick={() => {
            setChoosing(false);
            setRemoteOpen(true);
          }}
        />
      </BottomSheet>
      <IdeRemoteDialog
        open={isRemoteOpen}
        pairingLink={pairingLink}
        onPaired={(usedLink) => setPairingLink((link) => (link === usedLink ? undefined : link))}
        onClose={() => {
          setRemoteOpen(false);
          setPairingLink(undefined);
        }}
      />
    </>
  );
}
