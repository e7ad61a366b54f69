/*
 * Starts the rear camera, shows its stream in the video element and polls the picture until a code
 * turns up. The detector loads alongside: if that fails, `lost` is told, while a failure of the
 * camera or of reading stops the track and ends in `state`. Disposing of the scope sets `closed`,
 * which ends the loop, and stops the track.
 */
import { onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { pause } from '#app/utils/pause.ts'
import { createDetector } from './detector.ts'

export type CameraState = 'starting' | 'asking' | 'on' | 'denied' | 'none'

/** Browsers know the torch, their types don't. */
type Torch = { torch?: boolean }

interface Outcome {
  found: (code: string) => void
  /** The camera is on, but nothing that reads codes could be fetched. */
  lost: (error: unknown) => void
}

/** The rear camera in a video element, and whatever code it sees, for as long as the component lives. */
export function useCamera(video: Readonly<Ref<HTMLVideoElement | null>>, { found, lost }: Outcome) {
  const state = ref<CameraState>('starting')
  const track = shallowRef<MediaStreamTrack>()
  const hasTorch = ref(false)
  const torch = ref(false)
  let closed = false

  async function start() {
    if (!navigator.mediaDevices) return void (state.value = 'none')
    const permission = await navigator.permissions?.query({ name: 'camera' }).catch(() => undefined)
    if (permission?.state !== 'granted') state.value = 'asking'
    // Fetched while the camera starts.
    const detector = createDetector()
    // Handles a rejection at once, since nobody awaits the detector until the camera is on; `lost`
    // still hears of it below.
    detector.catch(() => {})
    try {
      const stream = await navigator.mediaDevices.getUserMedia({
        video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
      })
      track.value = stream.getVideoTracks()[0]
      // The scope may have gone while the user was being asked: its own stop() found no track
      // then, and the camera would stay on.
      if (closed) return stop()
      hasTorch.value = !!(track.value?.getCapabilities?.() as Torch | undefined)?.torch
      video.value!.srcObject = stream
      state.value = 'on'
      const reader = await detector.catch(lost)
      if (reader) await look(reader)
    } catch (error) {
      stop()
      state.value = (error as Error).name === 'NotAllowedError' ? 'denied' : 'none'
    }
  }

  async function look(detector: Awaited<ReturnType<typeof createDetector>>) {
    while (!closed) {
      const ready = video.value && video.value.readyState >= video.value.HAVE_CURRENT_DATA
      const [code] = ready ? await detector.detect(video.value) : []
      // A code that detect() returns after closing is dropped.
      if (code && !closed) return found(code.rawValue)
      await pause(80)
    }
  }

  const stop = () => track.value?.stop()

  watch(torch, (on) => track.value?.applyConstraints({ advanced: [{ torch: on } as MediaTrackConstraintSet] }))
  onScopeDispose(() => {
    closed = true
    stop()
  })
  void start()

  return { state, hasTorch, torch }
}
