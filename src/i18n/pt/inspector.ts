import type { MessageTable } from "../en";

export const inspector = {
  "inspector.views": "Visualizações do inspetor",
  "inspector.run.title": "Log de execução",
  "inspector.run.hint":
    "Atividade registrada desta conversa. Os comandos podem estar encurtados; Events e Raw contêm os detalhes técnicos registrados.",
  "inspector.run.copy": "Copiar log de execução com dados sensíveis ocultados",
  "inspector.run.copied":
    "Copiado. Confira o log antes de compartilhar; a ocultação automática pode não pegar todos os segredos.",
  "inspector.run.copyFailed": "Não foi possível copiar o log. Selecione o texto para copiá-lo manualmente.",
  "inspector.run.recent": "Mostrando as entradas mais recentes: {count}.",
  "inspector.run.empty": "Nenhuma atividade registrada nesta conversa ainda.",
  "inspector.run.running": "Em andamento",
  "inspector.run.complete": "Concluído",
  "inspector.run.failed": "Falhou",
  "inspector.run.observed": "Registrado",
  "inspector.run.userInput": "Entrada do usuário",
  "inspector.run.screen": "Tela observada",
  "inspector.run.response": "Resposta registrada",
} satisfies MessageTable;
