import { useEffect, useEffectEvent, useState } from "react";

/**
 * Handles files dropped on the composer, and stops the browser from opening files dropped elsewhere. Returns whether
 * files are being dragged over the window.
 */
export function useFileDrop(onDrop: (files: readonly File[]) => void): boolean {
  const [isDragging, setDragging] = useState(false);
  const handleDrop = useEffectEvent(onDrop);
  useEffect(() => {
    // Remember the last entered element instead of counting dragenter and dragleave, because an element that is removed
    // during the drag gets no dragleave.
    let entered: EventTarget | null = null;
    const handleDragEnter = (event: DragEvent) => {
      if (!carriesFiles(event)) return;
      // Accept the files here too. If the user releases them on an element before its first dragover, the browser would
      // otherwise fire neither drop nor dragleave, and the hint would stay.
      event.preventDefault();
      entered = event.target;
      setDragging(true);
    };
    const handleDragLeave = (event: DragEvent) => {
      if (carriesFiles(event) && event.target === entered) setDragging(false);
    };
    const handleDragOver = (event: DragEvent) => {
      if (carriesFiles(event)) event.preventDefault();
    };
    const dropFiles = (event: DragEvent) => {
      if (!carriesFiles(event)) return;
      event.preventDefault();
      setDragging(false);
      const files = [...(event.dataTransfer?.files ?? [])];
      if (files.length > 0 && isComposerDropTarget(event.target)) handleDrop(files);
    };
    const controller = new AbortController();
    const { signal } = controller;
    window.addEventListener("dragenter", handleDragEnter, { signal });
    window.addEventListener("dragleave", handleDragLeave, { signal });
    window.addEventListener("dragover", handleDragOver, { signal });
    window.addEventListener("drop", dropFiles, { signal });
    return () => controller.abort();
  }, []);
  return isDragging;
}

function carriesFiles({ dataTransfer }: DragEvent): boolean {
  return dataTransfer?.types.includes("Files") ?? false;
}

function isComposerDropTarget(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest("[data-composer-drop]") !== null;
}
