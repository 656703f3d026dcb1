import { Skeleton } from "@/ui";

/** A loading placeholder in the shape of a folder listing. */
export function PreviewSkeleton() {
  return (
    <div aria-hidden="true" className="grid gap-2 p-3">
      <Skeleton className="h-3 w-16" />
      <div className="grid grid-cols-2 gap-2">
        {[1, 2, 3, 4].map((tile) => (
          <Skeleton key={tile} className="h-11 rounded-md" />
        ))}
      </div>
      <Skeleton className="mt-2 h-3 w-12" />
      <div className="grid grid-cols-3 gap-2">
        {[1, 2, 3, 4, 5, 6].map((tile) => (
          <Skeleton key={tile} className="h-28 rounded-md" />
        ))}
      </div>
    </div>
  );
}
