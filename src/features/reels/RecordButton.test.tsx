/*
 * Drives the record button through one recording with the camera replaced by mocks. It checks the
 * limits handed to the camera, then closes the viewer midway and expects the video to arrive.
 */
import { fireEvent, render } from '@testing-library/react-native'
import type { CameraViewProps } from 'expo-camera'
import { RecordButton } from './RecordButton'

/**
 * Jest lifts jest.mock above the imports and lets its factories use outside variables only if
 * their names start with "mock".
 */
const mockRecord = jest.fn()
const mockStop = jest.fn()
const mockCamera = jest.fn()
jest.mock('#/lib/media', () => ({ MOST_MEGABYTES: 100 }))
jest.mock('expo-camera', () => {
  const { useEffect, useImperativeHandle } = jest.requireActual('react')
  const granted = async () => ({ granted: true })
  return {
    Camera: { requestCameraPermissionsAsync: granted, requestMicrophonePermissionsAsync: granted },
    CameraView: ({ ref, ...props }: CameraViewProps & { ref: unknown }) => {
      mockCamera(props)
      useImperativeHandle(ref, () => ({ recordAsync: mockRecord, stopRecording: mockStop }))
      // Reports the camera ready after mounting; otherwise the inner Record button would stay
      // disabled.
      useEffect(() => props.onCameraReady?.(), [props.onCameraReady])
      return null
    },
  }
})

test('records a minute that fits the limit, and keeps what was recorded when the camera is closed', async () => {
  // The recording stays pending until stopping it calls `finish`, as with a real camera.
  let finish = (_: object) => {}
  mockRecord.mockReturnValue(new Promise(resolve => (finish = resolve)))
  mockStop.mockImplementation(() => finish({ uri: 'file:///film.mp4' }))
  const onRecorded = jest.fn()
  const screen = render(<RecordButton onRecorded={onRecorded} />)

  fireEvent.press(screen.getByText('Record'))
  await screen.findByLabelText('Close')
  // The opening button is still on screen behind the camera, so the last "Record" is the camera's.
  fireEvent.press(screen.getAllByText('Record').at(-1) as never)
  const [{ maxDuration, maxFileSize }] = mockRecord.mock.calls[0]
  expect(maxFileSize).toBeLessThan(100 * 1024 * 1024)
  // Bits to bytes: 8,000,000 × 60 / 8 is 60,000,000, below the limit of 99,614,720.
  expect((mockCamera.mock.lastCall[0].videoBitrate * maxDuration) / 8).toBeLessThan(maxFileSize)

  fireEvent.press(await screen.findByLabelText('Close'))
  await screen.findByText('Record')
  expect(onRecorded).toHaveBeenCalledWith(expect.objectContaining({ uri: 'file:///film.mp4', kind: 'video' }))
})
