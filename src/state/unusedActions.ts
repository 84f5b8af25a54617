/**
 * Members of the shared state that do nothing: verification, certificates and anniversaries have services of their
 * own. They answer as callers expect, and confirm nothing.
 */
const FIRST_CODE = 100_000
const CODES = 900_000

const succeed = async (..._given: unknown[]) => ({ success: true })
const refuse = async (_code: string) => ({ success: false })
const sendCode = async (_to: string) => ({
  success: true,
  code: String(FIRST_CODE + Math.floor(Math.random() * CODES)),
})
const none = (_id?: string): never[] => []

const unusedActions = {
  sendPhoneVerificationCode: sendCode,
  sendEmailVerificationCode: sendCode,
  verifyPhoneCode: refuse,
  verifyEmailCode: refuse,
  uploadIDVerification: succeed,
  uploadCoupleSelfie: succeed,
  createCertificate: succeed,
  createAnniversary: succeed,
  createMilestone: succeed,
  savePushToken: succeed,
  detectDuplicateRelationships: async (_id?: string) => ({ success: true, duplicates: [] as never[] }),
  getCertificates: none,
  getAnniversaries: none,
  getMilestones: none,
  getAchievements: none,
  getCoupleLevel: (_id?: string) => null,
}

export type UnusedActionsSlice = typeof unusedActions

export const unusedActionsSlice = () => unusedActions
