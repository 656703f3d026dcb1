import type { MessageTable } from "../en";

export const toolDetail = {
  "toolDetail.label": "{name} · {status} · Detalhes da ferramenta",
  "toolDetail.input": "Entrada",
  "toolDetail.details": "Detalhes",
  "toolDetail.output": "Resultado",
  "toolDetail.running": "Em execução",
  "toolDetail.failed": "Falhou",
  "toolDetail.completed": "Concluída",
  "toolDetail.calls": "Chamadas de ferramentas",
  "toolDetail.waiting": "Esperando a ferramenta terminar…",
  "toolDetail.noOutput": "Nenhuma saída foi registrada para esta chamada.",
  "toolDetail.background": "Iniciada em segundo plano",
  "toolDetail.backgroundHint": "Ela continua trabalhando depois deste passo e avisa o bot quando terminar.",
  "toolDetail.previewHint":
    "Prévia encurtada, com dados sensíveis ocultados automaticamente. Confira antes de compartilhar.",
  "toolDetail.preview.open": "Abrir no navegador",
  "toolDetail.preview.source": "Mostrar a página a partir de",
  "toolDetail.preview.file": "Arquivo",
  "toolDetail.preview.server": "Servidor",
  "toolDetail.preview.fileHint": "O próprio arquivo: aparece mesmo com o servidor parado",
  "toolDetail.preview.serverHint": "O servidor em execução: para páginas que precisam dele",
  "toolDetail.preview.reload": "Recarregar prévia",
  "toolDetail.preview.loading": "Conectando à prévia…",
} satisfies MessageTable;
