import { Badge } from '#/ui/Badge'

/** All that anybody sees of a stored secret. */
export const StoredMark = ({ isStored }: { isStored: boolean }) =>
  isStored && <Badge title="Stored. Leave empty to keep it." tone="success" icon="checkmark-circle" />
