export interface LegalDocument {
  id: string
  title: string
  slug: string
  content: string
  version: string
  isActive: boolean
  isRequired: boolean
  displayLocation: string[]
  createdAt: string
  updatedAt: string
  createdBy?: string
  lastUpdatedBy?: string
}

export interface LegalAcceptanceStatus {
  hasAllRequired: boolean
  /** Active required documents that the member never accepted. */
  missingDocuments: LegalDocument[]
  /** Those accepted in another version than the current one. */
  needsReAcceptance: LegalDocument[]
}
