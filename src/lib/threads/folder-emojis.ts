/** The pictures offered for a folder of threads. */
export const FOLDER_EMOJIS = ["📁", "💼", "🏠", "📬", "💡", "🚀", "🎨", "🧪", "📚", "🌱", "⭐", "🛠️"] as const;
