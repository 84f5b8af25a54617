export { PlainEscalationRulesScreen as default } from '#/features/admin/professionals/AdminEscalationRulesScreen'
