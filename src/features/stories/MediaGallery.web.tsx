import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { handleSelectMultiple } from './chooseMedia'
import type { MediaGalleryProps } from './MediaGallery'

/** A browser shows the member's photos in a window of its own only. */
export const MediaGallery = ({ onChoose }: MediaGalleryProps) => (
  <EmptyState
    icon="images-outline"
    title="Share a moment"
    text="A photo, or a video of up to 15 seconds. It is gone after a day."
    action={
      <Button
        title="Choose a photo or video"
        icon="image-outline"
        onPress={() => handleSelectMultiple(onChoose)}
      />
    }
  />
)

/** Only phones and tablets open their camera for a page. */
export const hasCamera = () => matchMedia('(pointer: coarse)').matches
