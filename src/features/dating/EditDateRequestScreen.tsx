/*
 * Loads the date request that the route names and hands it to the shared form, whose sending
 * updates that same request. Until there is a request, the screen says that it wasn't found, that
 * loading failed, or that it is still loading.
 */
import { useLocalSearchParams } from 'expo-router'
import { isId } from '#/lib/newId'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { goBack } from '#/ui/goBack'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { DateRequestForm } from './DateRequestForm'
import { updateDateRequest, useDateRequest } from './dateRequests'

const TITLE = 'Edit Date Request'

/** Where the sender changes a request that waits for its answer. */
export function EditDateRequestScreen() {
  const { dateRequestId = '' } = useLocalSearchParams<{ dateRequestId?: string }>()
  const { data: request, isLoadingError, refetch } = useDateRequest(dateRequestId)

  // Checked before the error, so a request once loaded stays in the form. The key gives another
  // request a form of its own.
  if (request) {
    return (
      <DateRequestForm
        key={request.id}
        title={TITLE}
        request={request}
        person={request.to_user}
        button={{ title: 'Save Changes', icon: 'save-outline' }}
        send={date => updateDateRequest(request.id, date)}
        done="Date request updated!"
        failed="Failed to update date request"
      />
    )
  }
  // Null is an answer without a request, while undefined means no answer yet. A malformed id
  // counts as not found at once.
  return (
    <Screen title={TITLE}>
      {request === null || !isId(dateRequestId) ? (
        <EmptyState
          icon="calendar-outline"
          title="Date request not found"
          action={<Button title="Go Back" onPress={goBack} />}
        />
      ) : isLoadingError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        <Loading label="Loading..." />
      )}
    </Screen>
  )
}
