/*
 * Reads and writes a regular file through the buffered C library. Open first closes what was open,
 * then opens the named file or, for OpenCreate, the path that a NyFileReplacement supplies; Close
 * commits that replacement once the bytes are known to be written. Operations on the data throw
 * while no file is open.
 */
#include "io/streams/NyStdFileStream.h"

#include "core/NyException.h"
#include "core/files/Paths.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <utility>

namespace {

// Null for all but regular files: a pipe would keep the caller waiting, and a device may never end.
std::FILE* OpenFile(const NyString& name, bool forWriting)
{
    const int descriptor = open(
        ToSystemPath(name).c_str(), (forWriting ? O_RDWR : O_RDONLY) | O_NONBLOCK | O_NOCTTY | O_CLOEXEC);
    if (descriptor < 0)
        return nullptr;
    struct stat status;
    const bool isRegular = fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode);
    std::FILE* const file = isRegular ? fdopen(descriptor, forWriting ? "r+b" : "rb") : nullptr;
    // Once fdopen succeeds, the descriptor belongs to the stream and fclose closes it; until then
    // it has to be closed here.
    if (!file)
        close(descriptor);
    return file;
}

} // namespace

NyStdFileStream::~NyStdFileStream()
{
    // Commits nothing: a created file that Close has not finished is given up with its
    // replacement.
    if (file)
        std::fclose(file);
}

void NyStdFileStream::Open(const NyString& fileName, Mode mode)
{
    Close();
    if (!fileName.IsEmpty())
        name = fileName;

    if (mode == OpenCreate) {
        replacement = std::make_unique<NyFileReplacement>(name);
        file = OpenFile(replacement->GetPath(), true);
    } else {
        file = OpenFile(name, mode != OpenRead);
    }
    if (!file)
        throw NyException(NyError::Open, "File \"{0}\" could not be open. Make sure it exists.", name);
    direction = Direction::None;
    sizeAtOpen = GetSize();
}

void NyStdFileStream::Close()
{
    // Moved out first, so that the replacement is dropped on every way out, also when writing
    // fails.
    const auto created = std::move(replacement);
    if (!file)
        return;
    // An earlier failed write leaves its error mark even if fclose succeeds; a created file must
    // not take the place of the old one then.
    const bool isWhole = !created || !std::ferror(file);
    // The exchange clears file before the check can throw, so that the destructor does not close
    // it a second time.
    CheckWritten(std::fclose(std::exchange(file, nullptr)) == 0 && isWhole);
    if (created)
        created->Commit();
}

std::size_t NyStdFileStream::Read(void* buffer, std::size_t size)
{
    Turn(Direction::Reading);
    const std::size_t count = std::fread(buffer, 1, size, file);
    if (count < size && !std::feof(file)) // the error mark may still be that of a write
        throw NyException(NyError::Data, "Error reading from file \"{0}\".", name);
    return count;
}

void NyStdFileStream::Write(const void* data, std::size_t size)
{
    Turn(Direction::Writing);
    CheckWritten(std::fwrite(data, 1, size, file) == size);
}

void NyStdFileStream::Seek(std::int64_t offset, Origin origin)
{
    EnsureOpen();
    const int whence = origin == Origin::Start ? SEEK_SET : origin == Origin::End ? SEEK_END : SEEK_CUR;
    if (fseeko(file, offset, whence) != 0)
        throw NyException(NyError::Data, "Could not perform file seek.");
}

std::int64_t NyStdFileStream::GetPosition()
{
    EnsureOpen();
    return ftello(file);
}

std::int64_t NyStdFileStream::GetSize()
{
    // Seeking to the end moves the position, so it is kept and restored. Bytes still in the write
    // buffer count too, because the seek writes them out.
    const std::int64_t position = GetPosition();
    Seek(0, Origin::End);
    const std::int64_t size = GetPosition();
    Seek(position);
    return size;
}

void NyStdFileStream::Flush()
{
    EnsureOpen();
    CheckWritten(std::fflush(file) == 0);
}

void NyStdFileStream::Truncate()
{
    // The buffer must reach the file before the cut; written later, it could lengthen the file
    // again.
    Flush();
    CheckWritten(ftruncate(fileno(file), GetPosition()) == 0);
}

void NyStdFileStream::EnsureOpen() const
{
    if (!file)
        throw NyException(NyError::NotReady, "File stream is not initialized.");
}

// The C library wants a seek between reading and writing.
void NyStdFileStream::Turn(Direction next)
{
    EnsureOpen();
    if (direction != next && direction != Direction::None)
        Seek(0, Origin::Current);
    direction = next;
}

void NyStdFileStream::CheckWritten(bool isWritten) const
{
    if (!isWritten)
        throw NyException(NyError::Data, "Error writing to file \"{0}\". Probably disk full.", name);
}
