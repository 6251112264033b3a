#pragma once

#include "core/text/NyString.h"

#include <optional>
#include <string>
#include <sys/types.h>

// Writes a file so that it is never half written: the new contents grow in a file beside the target, and
// Commit puts that in the target's place. Without Commit the target stays as it was and nothing is left over.
//
//     NyFileReplacement replacement(path);
//     { write to a stream on replacement.GetPath() and close it }
//     replacement.Commit();
//
// The target keeps its access rights. When it is a link, the file that it leads to is replaced.
class NyFileReplacement {
public:
    explicit NyFileReplacement(const NyString& target);
    NyFileReplacement(const NyFileReplacement&) = delete;
    NyFileReplacement& operator=(const NyFileReplacement&) = delete;
    ~NyFileReplacement();

    const NyString& GetPath() const { return path; }
    // Throws when the contents do not reach the disk; the old ones are safe then.
    void Commit();

private:
    void Create(mode_t rights);
    bool Flush() const;

    NyString name; // of the target, for messages
    std::string target;
    std::optional<mode_t> targetRights;
    NyString path;
    bool isCommitted = false;
};
