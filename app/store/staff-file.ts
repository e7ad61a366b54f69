import { reactive } from 'vue'

/** The nested records of a staff file, filled page by page. */
interface StaffFile {
  id: string
  education: Record<string, string>[]
  work: Record<string, string>[]
  family: Record<string, string>[]
  emergency: Record<string, string>[]
}

const emptyFile = (): StaffFile => ({ id: '', education: [], work: [], family: [], emergency: [] })

export function staffFileState() {
  const currentEdit = reactive(emptyFile())
  return {
    currentEdit,
    /** An empty list changes nothing. */
    setCurrentUserInfo({ type, info }: { type: Exclude<keyof StaffFile, 'id'>; info: Record<string, string>[] }) {
      if (info?.length) currentEdit[type] = info
    },
    /** A page that begins a staff file starts from an empty one, not from the last person's. */
    startStaffFile: (file: Partial<StaffFile> = {}) => void Object.assign(currentEdit, emptyFile(), file),
  }
}
