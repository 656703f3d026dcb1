import { useDesignDocument } from "../../session-context";

export function BrokenBoardNote({ boardId, zoom }: { boardId: string; zoom: number }) {
  return <BoardErrorNote error={useDesignDocument(({ snapshot }) => snapshot?.errors.get(boardId))} zoom={zoom} />;
}

/**
 * The error of a board that could not be loaded. It is rendered inside the board, where the app's classes and colours
 * do not apply.
 */
export function BoardErrorNote({ error, zoom }: { error: string | undefined; zoom: number }) {
  const fontSize = 14 / Math.max(zoom, 0.25);
  return (
    <div
      style={{
        display: "grid",
        placeContent: "center",
        gap: "0.4em",
        height: "100%",
        padding: "1em",
        background: "#f3f3f3",
        color: "#555555",
        fontFamily: '"Commissioner Variable", system-ui, sans-serif',
        fontSize,
        textAlign: "center",
        overflowWrap: "anywhere",
      }}
    >
      <strong style={{ color: "#222222", fontWeight: 600 }}>This artboard can't be shown</strong>
      <span>{error ?? "Its file is missing."}</span>
    </div>
  );
}
