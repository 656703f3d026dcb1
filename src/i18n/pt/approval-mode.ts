import type { MessageTable } from "../en";

export const approvalMode = {
  "approvalMode.ask.label": "Pedir aprovação",
  "approvalMode.ask.chip": "Perguntar",
  "approvalMode.ask.desc": "Pede aprovação para comandos e alterações de arquivos",
  "approvalMode.edits.label": "Aceitar edições automaticamente",
  "approvalMode.edits.chip": "Edições",
  "approvalMode.edits.desc": "Aprova edições de arquivos automaticamente; outras ações ainda podem exigir aprovação",
  "approvalMode.auto.label": "Aprovar por mim",
  "approvalMode.auto.chip": "Automático",
  "approvalMode.auto.desc":
    "Usa a revisão automática do provedor para aprovar ações de rotina e perguntar sobre as demais",
  "approvalMode.full.label": "Acesso total",
  "approvalMode.full.chip": "Acesso total",
  "approvalMode.full.desc": "Acesso total ao computador (risco elevado)",
  "approvalMode.custom.label": "Personalizado (config.toml)",
  "approvalMode.custom.chip": "Personalizado",
  "approvalMode.custom.desc": "Usa as permissões definidas em config.toml",
  "approvalMode.antigravity.label": "Automático (acesso total)",
  "approvalMode.antigravity.desc":
    "Aprova automaticamente os pedidos de ferramentas deste bot, incluindo comandos, edições e ações no computador. Sem revisão automática.",
  "approvalMode.noNativeReview": "Este provedor não tem revisão automática; funciona como Perguntar",
  "approvalMode.triggerAria": "{mode} para {provider}",
  "approvalMode.busy": "Pare o turno deste bot antes de mudar o nível de aprovação dele",
  "approvalMode.threadTrustedNotice": "Acesso total vale só para esta conversa.",
  "approvalMode.menuAria": "Modo de aprovação para {provider}",
  "approvalMode.question": "Como as ações de {provider} devem ser aprovadas?",
  "approvalMode.learnMore": "Saiba mais",
  "approvalMode.customLocalOnly":
    "As permissões personalizadas só podem ser alteradas na versão instalada do app para computador",
  "approvalMode.customLocalOnlyDot":
    "As permissões personalizadas só podem ser alteradas na versão instalada do app para computador.",
  "approvalMode.antigravityLocalOnly":
    "Automático (acesso total) está disponível na versão local instalada do app para computador.",
  "approvalMode.trustedLocalOnly":
    "Acesso total e Personalizado estão disponíveis na versão instalada do app para computador.",
  "approvalMode.thisPc":
    "Em Este PC, o bot age sem perguntar, a menos que “Ask before each action” esteja ativado no menu da pasta.",
} satisfies MessageTable;
