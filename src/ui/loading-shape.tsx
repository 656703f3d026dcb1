import type { ReactNode } from "react";
import { CardGrid, CardItem, CardList } from "./card";
import { Skeleton } from "./skeleton";

interface LoadingShapeProps {
  /** The name of the loading content, for screen readers. */
  readonly label: ReactNode;
  /** The number of placeholders: about as many as the expected items. */
  readonly count?: number;
}

/** A placeholder for the rows of a list while it loads. Set `isCard` if the list is a `CardList`. */
export function LoadingRows({ label, count = 3, isCard = false }: LoadingShapeProps & { readonly isCard?: boolean }) {
  const rows = itemKeys(count).map((key) => (
    <li key={key} className={isCard ? "flex items-center gap-3 p-3" : "flex items-center gap-3 py-2"}>
      <Skeleton className="size-7 flex-none rounded-sm" />
      <TextLinesSkeleton />
    </li>
  ));
  return (
    <div role="status">
      <span className="sr-only">{label}</span>
      {isCard ? <CardList aria-hidden="true">{rows}</CardList> : <ul aria-hidden="true">{rows}</ul>}
    </div>
  );
}

/** A placeholder for a grid of cards while it loads. */
export function LoadingCards({ label, count = 6 }: LoadingShapeProps) {
  return (
    <div role="status">
      <span className="sr-only">{label}</span>
      <CardGrid aria-hidden="true">
        {itemKeys(count).map((key) => (
          <CardItem key={key} className="h-36 gap-4 p-4">
            <TextLinesSkeleton />
            <Skeleton className="h-control w-24 rounded-md" />
          </CardItem>
        ))}
      </CardGrid>
    </div>
  );
}

/** A placeholder for a picture or a live view while it loads. */
export function LoadingPicture({ label }: Pick<LoadingShapeProps, "label">) {
  return (
    <p role="status" className="relative grid aspect-16/10 max-h-full w-full place-items-center text-ink-secondary">
      <Skeleton className="absolute inset-0 rounded-none" />
      <span className="relative">{label}</span>
    </p>
  );
}

function TextLinesSkeleton() {
  return (
    <span className="flex min-w-0 flex-1 flex-col gap-2">
      <Skeleton className="h-3 w-2/5" />
      <Skeleton className="h-2.5 w-4/5 max-w-100" />
    </span>
  );
}

function itemKeys(count: number): readonly number[] {
  return Array.from({ length: count }, (_, index) => index);
}
