/*
 * Shows the first dialog that the store in `#/lib/dialogs` holds, and nothing while there is none.
 * Each way of ending it, by a button, by closing the overlay, by Enter or by sending the form,
 * runs through the one `answer` function, which hands the dialog, the chosen button and the typed
 * text to `answerDialog`. Nothing here hides a dialog: it goes when the store reports another
 * first one, or none.
 */
import { useState, useSyncExternalStore } from 'react'
import { View } from 'react-native'
import { answerDialog, type DialogButton, firstDialog, type OpenDialog, watchDialogs } from '#/lib/dialogs'
import { Button } from './Button'
import { DialogCard } from './DialogCard'
import { Field } from './Field'
import { Form } from './Form'
import { space } from './metrics'
import { Overlay } from './Overlay'
import { Text } from './Text'

/** Where `alert`, `confirm` and `showDialog` appear. Mounted once, after every screen. */
export function DialogHost() {
  const dialog = useSyncExternalStore(watchDialogs, firstDialog, firstDialog)
  // The key remounts the component for each dialog, so text typed into one isn't carried over to
  // the next.
  return dialog && <ShownDialog key={dialog.id} dialog={dialog} />
}

const OK: DialogButton = { text: 'OK' }

function ShownDialog({ dialog }: { dialog: OpenDialog }) {
  const { title, message, input } = dialog
  const [text, setText] = useState(input?.defaultValue ?? '')

  // An empty array counts like a missing one, so there is at least one button to leave by.
  const buttons = dialog.buttons?.length ? dialog.buttons : [OK]
  const answer = (button?: DialogButton) => answerDialog(dialog, button, text)
  // A single button is also the way out, whatever its style. Among several only a `cancel` button
  // is; without one this is undefined, and closing answers with no button.
  const wayOut = buttons.length === 1 ? buttons[0] : buttons.find(({ style }) => style === 'cancel')
  // The last button that doesn't cancel: of Cancel, Save, Delete it is Delete. If all of them
  // cancel, the first is taken.
  const main = buttons.findLast(({ style }) => style !== 'cancel') ?? buttons[0]
  // Of several answers to choose from none is urged.
  const isChoice = buttons.length > 3
  // Spaces alone don't count as an answer. While this holds, only `cancel` buttons can be pressed
  // and the form sends nothing.
  const missing = Boolean(input?.required) && !text.trim()

  const buttonRow = (
    // Two short names fit side by side; everything else is a list, the way out last.
    <View style={fitsSideBySide(buttons) ? { flexDirection: 'row', gap: space.m } : { gap: space.s }}>
      {(fitsSideBySide(buttons) ? buttons : wayOutLast(buttons)).map(button => (
        <Button
          key={button.text}
          title={button.text}
          variant={button === main && !isChoice ? 'filled' : 'tinted'}
          tone={button.style === 'destructive' ? 'danger' : button.style === 'cancel' ? 'neutral' : 'primary'}
          disabled={missing && button.style !== 'cancel'}
          onPress={() => answer(button)}
          style={fitsSideBySide(buttons) && { flex: 1, paddingHorizontal: space.m }}
        />
      ))}
    </View>
  )

  return (
    <Overlay
      label={title}
      urgent
      onClose={() => answer(wayOut)}
      // What can't be undone is only done on purpose.
      onEnter={isChoice || main?.style === 'destructive' ? undefined : () => answer(main)}
    >
      <DialogCard>
        <Text variant="heading" align="center">
          {title}
        </Text>
        {message && (
          // Several lines are read from the left.
          <Text color="secondary" align={message.includes('\n') ? 'left' : 'center'}>
            {message}
          </Text>
        )}
        {input ? (
          <Form onSubmit={() => !missing && answer(main)}>
            <Field
              {...input}
              label={input.label ?? title}
              hideLabel={!input.label}
              value={text}
              onChangeText={setText}
              autoFocus
            />
            {buttonRow}
          </Form>
        ) : (
          <View style={{ marginTop: space.s }}>{buttonRow}</View>
        )}
      </DialogCard>
    </Overlay>
  )
}

/**
 * "Cancel" and "Delete" share a row; one name of 15 characters is enough to stack both.
 */
const fitsSideBySide = (buttons: DialogButton[]) =>
  buttons.length === 2 && buttons.every(({ text }) => text.length <= 14)

/**
 * Order within each group is kept: Cancel, A, B becomes A, B, Cancel.
 */
const wayOutLast = (buttons: DialogButton[]) => [
  ...buttons.filter(({ style }) => style !== 'cancel'),
  ...buttons.filter(({ style }) => style === 'cancel'),
]
